/*
 * Starts the built program on project files with extreme content and checks how long the window is
 * silent, what it shows and what is kept. Each test shapes a new scene through open, which writes
 * the file, starts the program and puts it into the shared variable that afterEach ends.
 * longestSilence measures a hang from outside, by asking the page for a trivial answer over and
 * over while something goes on.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import type { Scene, SceneComponent, SheetAnnotation } from "../src/foundations/model/scene";
import {
  type LibraryPartItem,
  newLibraryFile,
  serializeLibrary,
} from "../src/library/model/libraryFile";
import { serializeProject } from "../src/project/model/projectFile";
import { createNewScene } from "../src/store/model/newScene";
import { RunningProgram } from "./fixtures/runningProgram";
import { temporaryFolder } from "./fixtures/temporaryFolder";

/** Damaged and hostile files, opened in the built program: whatever they hold, the window answers. */

let program: RunningProgram;
afterEach(() => program.end());

/** A project file, and the program that opens it. */
async function open(edit: (scene: Scene) => void, folder = temporaryFolder()): Promise<string> {
  const scene = createNewScene("Hall");
  edit(scene);
  const file = join(folder, "Hall.lumo");
  writeFileSync(file, serializeProject(scene));
  // The user data lie beside the project, so a second call with the same folder starts with what
  // the first run stored, although the project file is written anew.
  program = await RunningProgram.start(join(folder, "user-data"), file);
  // Tests may only act once the project is loaded, and the name together with the saved mark shows
  // that.
  await expect.poll(() => program.text()).toMatch(/Hall\.lumo\s+SAVED/);
  return file;
}

/** The longest time for which the window has not answered while something went on. */
async function longestSilence(during: Promise<unknown>): Promise<number> {
  let isOver = false;
  void during.finally(() => {
    isOver = true;
  });
  let longest = 0;
  while (!isOver) {
    const asked = performance.now();
    // A page that is busy can't answer, so the round trip lasts as long as the hang: if it blocks
    // for 1500 ms just after the question, about 1500 is measured. The pause of 20 ms below is the
    // most that a hang can go unnoticed at its start.
    await program.page.evaluate("1");
    longest = Math.max(longest, performance.now() - asked);
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  // The loop ends on failure as well as on success; this line passes the failure on to the test.
  await during;
  return longest;
}

// ── Pictures ─────────────────────────────────────────────────────────────────

const svg = (content: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`)}`;

const drawing = (color: string) => svg(`<rect width="90" height="90" fill="${color}"/>`);

/** Each pattern holds the one before ten times over. */
const endless = Array.from({ length: 12 }, (_, level) => {
  const one = (x: number) => `<rect x="${x}" width="1" height="9" fill="url(#p${level - 1})"/>`;
  // Level 0 is a plain path, and each level above paints ten squares with the level below. Filling
  // with p11 therefore asks for 10 to the power of 11 paths from a few kilobytes of text.
  const content = level
    ? Array.from({ length: 10 }, (_, x) => one(x)).join("")
    : "<path d='M0 0h9v9'/>";
  return `<pattern id="p${level}" width="1" height="1" viewBox="0 0 9 9">${content}</pattern>`;
}).join("");
/**
 * The id makes each address different, so that the check of the saved file can tell the pictures
 * apart.
 */
const hanging = (id: number) =>
  svg(`${endless}<rect id="r${id}" width="90" height="90" fill="url(#p11)"/>`);

function pictures(...addresses: string[]): SheetAnnotation[] {
  return addresses.map((imageDataUrl, x) => {
    return { id: `p${x}`, annotationType: "graphic", x, y: 1, w: 1, h: 1, imageDataUrl };
  });
}

/** How many pictures the window shows, and how many of them are blank */
const shownPictures = () =>
  program.page.evaluate(`(() => {
    const shown = [...document.querySelectorAll("image")].map(({ href }) => href.baseVal);
    return [shown.length, shown.filter((address) => address.startsWith("data:image/gif")).length];
  })()`);

test("pictures that would hang the window are blank, and all others and the file stay whole", async () => {
  const all = pictures(drawing("red"), hanging(1), drawing("lime"), hanging(2), drawing("blue"));
  const file = await open((scene) => {
    scene.view.active = "sheet";
    scene.view.panes = ["sheet"];
    scene.sheet?.pages[0]?.annotations.push(...all);
  });
  expect(await program.text()).toContain("2 pictures take too long to draw and stay blank: sheet ");
  // A blank picture keeps its image element and only has another address, hence five shown and two
  // of them blank.
  expect(await shownPictures()).toEqual([5, 2]);

  await program.press("OK");
  // The new name gives the save something to write, and its arrival in the file shows when the
  // save is done.
  await program.fill("Project name", "Foyer");
  await program.press("Save project");
  await expect.poll(() => readFileSync(file, "utf8")).toContain("Foyer");
  const saved = readFileSync(file, "utf8");
  // Lists the pictures whose address is missing from the file. The two that were blank on screen
  // must be saved with their own data.
  expect(all.filter(({ imageDataUrl = "" }) => !saved.includes(imageDataUrl))).toEqual([]);
});

// In none of the three does the heavy fill apply at once: the first gets the class that has it
// after a second, the second waits for its animation, and the third needs a width of 5 pixels.
test.each([
  ["later", `<rect width="90" height="90"><set attributeName="class" begin="1s" to="a"/></rect>`],
  [
    "after a delay",
    `<style>@keyframes k{from,to{fill:url(#p11)}} .b{animation:k 9s 1s}</style><rect width="90" height="90" class="b"/>`,
  ],
  [
    "at a larger size",
    `<style>@media (min-width:5px){.b{fill:url(#p11)}}</style><rect width="90" height="90" class="b"/>`,
  ],
])("a logo that turns heavy %s never does", async (_, content) => {
  await open((scene) => {
    scene.view.active = "sheet";
    scene.view.panes = ["sheet"];
    const heavy = svg(`<style>.a{fill:url(#p11)}</style>${endless}${content}`);
    if (scene.sheet) scene.sheet.titleBlock.logoDataUrl = heavy;
  });
  expect(await program.text()).not.toContain("blank");
  // Three seconds reach well past the delays of one second, so a fill that did turn heavy would
  // fall into the measured time.
  expect(await longestSilence(new Promise((done) => setTimeout(done, 3000)))).toBeLessThan(1000);
});

test("a drawing keeps its photo and font, whatever their data spells, but no size that changes", async () => {
  // The letters 3vw and 5vh look like sizes that follow the window, but here they are only part of
  // the encoded data and must not be touched.
  const data = "base64,AAAA/3vw/5vh/AAA=";
  const font = `<style>@font-face{font-family:F;src:url(data:font/woff2;${data})}</style>`;
  const photo = `<image width="9" height="9" href="data:image/png;${data}"/>`;
  // A drawing within the drawing, with a real size of 7vw. Only the first "data:" is replaced, the
  // one that begins the address; URL parsers drop the tab, so it still reads as data, though a
  // plain search for the word misses it.
  const within = svg(`${photo}<rect width="7vw" height="9"/>`).replace("data:", "da&#9;ta:");
  const [picture] = pictures(svg(`${font}${photo}<image width="9" height="9" href="${within}"/>`));
  await open((scene) => {
    scene.view.active = "sheet";
    scene.view.panes = ["sheet"];
    if (picture) scene.sheet?.pages[0]?.annotations.push(picture);
  });
  const drawn = async () => {
    const address = await program.page.evaluate(`document.querySelector("image").href.baseVal`);
    // Decoded twice, since the inner drawing was encoded once by itself and again as part of the
    // outer one.
    return decodeURIComponent(decodeURIComponent(String(address)));
  };
  // Four pieces mean that the data occur three times: in the font, in the photo and in the photo
  // of the inner drawing.
  await expect.poll(async () => (await drawn()).split(data)).toHaveLength(4);
  expect(await drawn()).not.toContain("7vw");
});

test("a part whose face would hang the window is placed without it, also by the next start", async () => {
  const folder = temporaryFolder();
  const annotation = { annotationType: "graphic", imageDataUrl: hanging(0) } as const;
  const part: LibraryPartItem = {
    ...{ id: "trap", name: "Trap", kind: "generic", widthIn: 9, depthIn: 9, heightIn: 9 },
    moduleView: "elevation",
    modulePieces: [{ id: "a", u: 0, v: 0, w: 9, h: 9, annotation }],
  };
  const library = serializeLibrary({
    ...newLibraryFile("elevation-parts", "Parts"),
    items: [part],
  });
  const showElevation = (scene: Scene) => {
    scene.view.active = "elevation";
    scene.view.panes = ["elevation"];
  };
  const placePart = async () => {
    await program.fill("Search parts…", "Trap");
    await program.press("Trap");
    // One picture is shown and it is blank: the part was placed, but without its face.
    await expect.poll(shownPictures).toEqual([1, 1]);
  };

  await open(showElevation, folder);
  await program.press("Library");
  await program.press("User Inventory");
  await program.choosePageFile("parts.lmlib.json", new TextEncoder().encode(library));
  await expect.poll(() => program.text()).toContain("A picture takes too long to draw");
  await program.press("Done");
  expect(await longestSilence(placePart())).toBeLessThan(1000);
  // The answer is laid ready before quitting, because the placed part has changed the project and
  // the program will ask.
  program.answers.buttons.push("Don't Save");
  program.shell.life.quit();
  // The first program must have ended before the next one starts with the same user data.
  await expect.poll(() => program.ended).toBe(true);

  await open(showElevation, folder);
  // The library file isn't chosen again, so the part can only come from the user data of the first
  // run.
  expect(await longestSilence(placePart())).toBeLessThan(1000);
});

// ── Long lists and texts ─────────────────────────────────────────────────────

test("endless names and lists of layers are drawn as far as anybody reads them", async () => {
  const lines = "\n".repeat(99_000);
  // Every layer has a single line of its own, so the list of layers is as long as the drawing:
  // 30,000 entries.
  const vectors = Array.from({ length: 30_000 }, (_, x) => {
    return {
      layer: `L${x}`,
      points: [
        { x, y: 0 },
        { x, y: 9 },
      ],
    };
  });
  const endless: SceneComponent = {
    ...{ id: "endless", kind: "generic", label: lines, size: { w: 9, h: 9, d: 9 } },
    placement: { type: "absolute", pos: { x: 9, y: 9, z: 9 } },
  };
  const transform = { scale: 1, rotationDeg: 0, originX: 0, originY: 0 };
  await open((scene) => {
    const [plan] = scene.planDocuments ?? [];
    const [elevation] = scene.wallElevations ?? [];
    plan?.components.push(endless);
    elevation?.components.push(endless);
    if (plan)
      plan.underlay = { kind: "dxf", vectors, transform, opacity: 1, visible: true, locked: true };
  });
  for (const view of ["Plan", "Elevation", "Section"]) {
    // The 300 ms after the press belong to the measured time, so that drawing which begins only
    // after the click counts too.
    const shown = program.press(view).then(() => new Promise((done) => setTimeout(done, 300)));
    expect(await longestSilence(shown), view).toBeLessThan(1000);
  }
});
