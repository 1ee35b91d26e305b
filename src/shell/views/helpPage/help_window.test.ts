// @vitest-environment happy-dom
// @vitest-environment-options { "url": "http://localhost/help/help.html" }
import { beforeEach, expect, test, vi } from "vitest";

/**
 * The guide's files as the stubbed fetch serves them, keyed by their path below /help/. The link
 * text in start.md also holds the word that the search test looks for.
 */
const texts: Record<string, string> = {
  "contents.json": JSON.stringify({
    start: "start",
    sections: [{ title: "All", pages: ["start", "wires"] }],
  }),
  "pages/start.md":
    "---\ntitle: Start\nsummary: First\n---\n# Start\n[Combine](wires#combine) {show home welcomeNew}",
  "pages/wires.md": "---\ntitle: Wires\nsummary: Cables\n---\n# Wires\n## Combine\nText",
};

/**
 * Kept from onNavigate, so that a test can act as the host and send the guide to a fragment.
 */
let navigate: (fragment: string) => void;
const host = {
  show: vi.fn(),
  at: vi.fn(),
  info: async () => ({ version: "1.2.0", title: "Lumora Help" }),
  onNavigate: (callback: typeof navigate) => {
    navigate = callback;
    return () => {};
  },
};

const find = <Type extends HTMLElement>(selector: string) =>
  document.querySelector<Type>(selector) as Type;
const heading = () => find("#helpArticle h1")?.textContent;
/**
 * Back, then Forward: true where the button can be pressed.
 */
const canStep = () => [!find("#helpBack:disabled"), !find("#helpForward:disabled")];

function press(target: HTMLElement, key: string, ctrlKey = false): void {
  // It must bubble, since the shortcuts are heard on the document and not on the target.
  target.dispatchEvent(new KeyboardEvent("keydown", { key, ctrlKey, bubbles: true }));
}

function type(text: string): HTMLInputElement {
  const box = find<HTMLInputElement>("#helpSearch");
  box.value = text;
  // Setting the value from code fires no event, so the one that runs the search is sent by hand.
  box.dispatchEvent(new Event("input"));
  return box;
}

async function openGuide(fragment = "", files = texts): Promise<void> {
  // help_window sets itself up while it is imported, so only a fresh import starts with an empty
  // trail.
  vi.resetModules();
  vi.clearAllMocks();
  document.body.dataset.helpSource = "app";
  document.body.innerHTML = '<div id="help-app"></div>';
  // An empty address would leave the last test's hash in place; "#" clears it.
  history.replaceState(null, "", fragment || "#");
  vi.stubGlobal("fetch", async (address: URL) => {
    // For /help/pages/start.md this looks up "pages/start.md"; a name without a text answers 404.
    const text = files[address.pathname.slice("/help/".length)];
    return new Response(text, { status: text === undefined ? 404 : 200 });
  });
  await import("./help_window");
  // The import ends before the files are read, so this waits for a page or an error message.
  await vi.waitFor(() => expect(find("#helpArticle").textContent).not.toBe(""));
}

beforeEach(() => {
  window.lumoraHelp = host;
});

test("links, Back and Forward follow the trail, and the host hears each page", async () => {
  await openGuide();
  expect([heading(), ...canStep()]).toEqual(["Start", false, false]);

  find("#helpArticle a").click();
  expect([heading(), location.hash, ...canStep()]).toEqual([
    "Wires",
    "#wires/combine",
    true,
    false,
  ]);
  // This place is already shown: the trail keeps its two entries, but the page is shown again,
  // which makes the third call. The wait is needed because the guide answers through a promise.
  navigate("#wires/combine");
  await vi.waitFor(() => expect(host.at).toHaveBeenCalledTimes(3));
  press(document.body, "[", true);
  expect([heading(), ...canStep()]).toEqual(["Start", false, true]);

  // A new way from here forgets the old one.
  find('[data-page="wires"]').click();
  expect([location.hash, ...canStep()]).toEqual(["#wires", true, false]);
  expect(host.at.mock.calls.flat()).toEqual(["start", "wires", "wires", "start", "wires"]);
});

test("a page that the guide doesn't have leads to its start", async () => {
  await openGuide("#sheets/sort");
  expect(heading()).toBe("Start");
  find(".help-show").click();
  expect(host.show).toHaveBeenCalledWith("home", "welcomeNew", "");
  expect(find("#helpFooter").textContent).toBe("Lumora 1.2.0");
});

test("the search is driven by the keyboard", async () => {
  await openGuide();
  press(type("q"), "Enter");
  expect(find("#helpResults").textContent).toBe("No matches.");
  expect(heading()).toBe("Start");

  const box = type("combine");
  // The pick stops at the last hit: with two hits, the four keys lead to 1, 1, 0 and 1.
  for (const key of ["ArrowDown", "ArrowDown", "ArrowUp", "ArrowDown"]) press(box, key);
  expect(find(".is-picked .help-hit-title").textContent).toBe("Start");
  press(box, "Enter");
  expect([heading(), box.value, find("#helpNav").hidden]).toEqual(["Start", "", false]);
});

test("without the host the guide opens, and a missing file is named", async () => {
  delete window.lumoraHelp;
  // The undefined value overrides the spread text, so this file alone answers 404.
  await openGuide("", { ...texts, "pages/wires.md": undefined as unknown as string });
  expect(find("#helpArticle").textContent).toBe("Missing pages/wires.md");
  expect(find("#helpFooter").textContent).toBe("Lumora");
});
