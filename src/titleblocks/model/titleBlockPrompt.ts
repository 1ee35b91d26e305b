/*
 * Builds one plain text from prose rules, the JSON schema and an example file. Schema, example and
 * file extension are imported, so they follow the program by themselves; the prose does not. Its
 * rules on anchors, line step, `boldParagraphs` and `wrapWidth` restate what layoutTemplateText
 * and firstBaselineY compute, and must be edited by hand when those change. The paragraphs are a
 * module constant declared below the function that reads it, so the function can be called only
 * once this module has finished loading.
 */
import templateSchema from "../../../schemas/lmtb-v1.schema.json";
import { exampleTemplate } from "./exampleTemplate";
import { templateFileExtension } from "./validateTemplate";

/**
 * What a user gives to an assistant together with a PDF, DWG or picture of a title block. Schema
 * and example are those that the import goes by, so the instructions never ask for a file that it
 * refuses.
 */
export function titleBlockPromptText(): string {
  // Without an id, every copy of the example gets one of its own on import.
  const { id: _, ...example } = exampleTemplate;
  // Entries are joined by single line feeds: the empty strings set off schema, example and closing
  // request, while the instruction paragraphs follow each other directly. The request comes last,
  // after two long blocks of JSON, and names the members that a complete file needs. As a check of
  // the prose against the layout code, take three lines of cap height 0.12 with normal spacing:
  // the step is 0.12 x 5/3 = 0.2, the block is 0.12 + 2 x 0.2 = 0.52 high, and anchored at its
  // middle its first baseline lies 0.26 - 0.12 = 0.14 above `y`.
  return [
    ...instructions,
    "",
    "JSON Schema:",
    JSON.stringify(templateSchema, null, 2),
    "",
    "Example file:",
    JSON.stringify(example, null, 2),
    "",
    "Write one complete title-block file, including `$schema`, `lmtb`, `name`, `units`, `designPaper`, `region`, `stretch`, `lines`, `texts` and `fields`.",
  ].join("\n");
}

/** One paragraph each */
const instructions: readonly string[] = [
  // The task
  "Write a Lumora title-block file from the title block that I give you as a DXF, a PDF or a picture.",
  "If the source does not show which sheet size the title block is drawn for, ask me and wait for my answer before you write the file.",
  `Save the file as UTF-8 JSON with the extension ${templateFileExtension}.`,

  // Paper
  'Give all lengths in paper inches and set `units` to "inches". The origin is the bottom-left corner of the paper; x runs right and y runs up.',
  "Set `designPaper` to the sheet as it lies on the page, width across and height up: a 30 x 42 sheet in landscape has width 42 and height 30.",
  "Center the border on the design paper, with equal left and right margins and equal top and bottom margins. Keep unequal margins only when the source marks the edge of the sheet: the page edge of a PDF, or drawing limits set to the sheet size. CAD coordinates measured from the drawing origin do not mark it.",

  // A form
  'Treat the file as a form, not as a picture. Put lines and boxes in `lines`. Put words that are the same on every sheet in `texts`: box labels such as "SHEET TITLE:", notes and the company address.',
  "Make a field of every value that changes from project to project or from sheet to sheet. Do not write sample or placeholder values of the source into `texts`.",
  "Take the meaning of a field from the label of the box it sits in, not from the name of a CAD attribute. A box with a label and no value still gets a field.",
  'Bind fields to `project.line1` to `project.line4` (the four project lines, the project name first), `project.drawnBy`, `project.checkedBy`, `project.date`, `sheet.number`, `sheet.title` and `sheet.scale`. Bind any other value to "custom." and a key of your own, with a `label` and a `scope`: "project" for one value per project, such as a project number, and "sheet" for one value per sheet.',
  "Set the `box` of a field to the area that its value may fill: inside the drawn box and below the label. `height` is the cap height of the value, and `align` places it inside the box. Make one field of a value that runs over several lines in one box: set `lines` to their count and let the box cover all of them.",

  // Text
  "Measure text by its cap height in inches: the height of a capital H, as CAD measures text. It is not the font size, which is height / 0.711, and not the line step. In a PDF or a picture, measure a capital letter.",
  "Place a text by its anchor. `x` is the left end, the middle or the right end of the lines, by `align`. `y` is what `vAlign` says: baseline (the default) is the first line's baseline; top is the top of the first line's capitals; middle is halfway between that top and the last line's baseline; bottom is the last line's baseline. Each later line sits 5/3 x height x `lineSpacing` lower, from baseline to baseline.",
  "From a DXF, copy each text's own anchor; do not work out where its lines fall. TEXT: the insertion point (groups 10 and 20) is the left end of the baseline. When group 72 or 73 is set, use the alignment point (groups 11 and 21) instead: 72 = 0 is left, 1 center, 2 right; 73 = 0 is baseline, 3 top, 2 middle, 1 bottom. That bottom is the line of the descenders: add 0.3 x height to y and anchor the text on its baseline. MTEXT: use the insertion point and the attachment (group 71) as they are: 1 to 3 are vAlign top, 4 to 6 middle, 7 to 9 bottom; 1, 4, 7 align left, 2, 5, 8 center, 3, 6, 9 right. `wrapWidth` is the MTEXT width (group 41), and `lineSpacing` its line spacing factor (group 44) when that is not 1.",
  "Write a block of paragraphs as one text, with line feeds between the paragraphs and a `wrapWidth`. Do not split it into one text per line or per paragraph, and do not break its lines by hand. When only some paragraphs are bold, such as a bold company line over a regular notice, list them in `boldParagraphs`: [0] for the first. In MTEXT a paragraph ends at \\P, and a run inside braces whose font code sets the bold flag (b1) is bold.",
  "Expect every text and field to be drawn in Roboto Condensed, which is about 20% narrower than Arial: ordinary text takes about 0.55 x height per character. A paragraph may take fewer lines than in the source; anchored as in the source, it still stays in place. Set `maxWidth` on a single line that must stay inside its box. Do not write a CAD width factor.",

  // Revisions, borders, logo
  'Put revisions in `revisionTable`: the [bottom, top] of the header row, `rowHeight`, the number of `rows`, `direction` "up" when the rows stack above the header, the cap height, and one column each for rev, description and date with `x0`, `x1` and the header word. The table writes its own header words and entries: leave them out of `texts`, and do not write sample revision rows. When the table has a rule under and over every row and lines between its columns, set `grid` to true and `lineWidth` to their weight and leave those lines out of `lines`: the table draws them and they move with it. Otherwise keep its lines in `lines`.',
  'Give a field a `border` (sides and weight) or a `fill` ("#rrggbb") only for an outline or shading around a value that the lines of the drawing do not already draw.',
  "Leave out the logo, any picture, hatch or fill. Mark the area that the logo sits in with the `box` of `logo`; I upload the logo in Lumora.",

  // Place on the sheet
  'Set `region` to the rectangle that the title block takes from the sheet. Its `anchor` is "right" for a strip along the right edge from bottom to top, "bottom" for a strip along the bottom from left to right, and "bottom-right" for a block in that corner.',
  "Set `border` to the rectangle and weight of the sheet border when the title block includes one. Lumora draws it: do not repeat it in `lines`. Leave `border` out when there is none.",
  "Set the `x` and `y` bands of `stretch` to what may grow or shrink on another sheet size. They hold no text, no field and no table. For a right strip, x runs from the border's left edge to the strip, and y is the empty part of the strip. For a bottom strip, y runs from the strip's top to the border's top, and x is the empty part of the strip. For a corner block, x runs from the border's left edge to the block, and y from the block's top to the border's top. Without a border, the paper edge stands in for it.",
  "Use only the fields of the schema; unknown fields are ignored. When the import refuses a file, its message names the field that failed.",
];
