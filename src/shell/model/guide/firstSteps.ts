/**
 * What brings up the controls that only show for something: a selected item, a background, a plate.
 * The first pattern that fits a control counts.
 */
const firstSteps: readonly [controls: RegExp, step: string][] = [
  [/^schematicInstance/, "select a device that is drawn more than once"],
  [/^deviceUpdateProduct$/, "select a device from your own library"],
  [/^deviceIpAddressVisible$/, "select a device with a network jack"],
  [/^portGroup/, "select a device with jacks"],
  [/^device(?!Library)/, "select a device"],
  [/^schematicFlag/, "select a wire that is drawn as a tag"],
  [/^wireCableType$/, "select a wire"],

  [/^planImport/, "choose a plan without a background"],
  [/^planBackgroundMove$/, "press Edit PDF or Edit DXF on a plan with a background"],
  [/^plan(Background|Calibrate|RemoveBackground)/, "choose a plan with a background"],
  [/^planCalloutHiddenItems$/, "select the marker of a wall with hidden items"],
  [/^jump-to-callout-sheet$/, "select the marker of a wall that is on a sheet"],
  [/^plan-callout-update$/, "select the marker of a wall"],
  [/^jump-to-plan-callout/, "mark this wall on a plan"],
  [/^item/, "select an item"],

  [/^sheetIndexSheets$/, "select a sheet index"],
  [/^sheetIpListColumns$/, "select an IP list"],
  [/^sheet(CableScheduleColumns|TableSchematics|TableWireTypes)$/, "select a cable schedule"],
  [/^sheetTable/, "select a table"],
  [/^viewportEditVisibilities$/, "select the viewport of an elevation, a section or a plan"],
  [/^jump-to-viewport-plan$/, "select the viewport of a wall that is marked on a plan"],
  [/^jump-to-viewport/, "select a viewport"],

  [/^frame-plate$/, "press + NEW for a plate"],
  [/^jump-to-sheet-viewport$/, "put this drawing on a sheet"],
  [/^cableSchedule/, "choose Cable schedule CSV in the Export menu"],
  [/^fileStatus$/, "draw something"],
];

/** Why a control isn't showing, as what to do about it. */
export function notShowingText(target: string): string {
  // Order decides, because patterns overlap: "deviceIpAddressVisible" also fits the general device
  // row, and "planBackgroundMove" the row for all plan backgrounds, so a special row must stand
  // above its general one. The lookahead keeps ids that start with "deviceLibrary" out of the
  // device row. Without a match the empty array leaves step undefined.
  const [, step] = firstSteps.find(([controls]) => controls.test(target)) ?? [];
  // Each step is worded to fit between "First" and the comma: an id starting with "item" gives
  // "First select an item, then press Show me again." An id that no row knows gets the general
  // sentence, which showMe.test.ts expects word for word.
  return step
    ? `First ${step}, then press Show me again.`
    : "That part of the window isn't showing right now.";
}
