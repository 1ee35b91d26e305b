// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { registerShowMeReveal } from "../../foundations/services/showMeReveals";
import { editorStore } from "../../store/editorStore";
import { attachHelpHooks, showMe } from "./showMe";
import { placeSpotlightTag } from "./spotlight";

let detach: () => void;
beforeEach(() => {
  document.body.innerHTML = '<div><button id="tool" data-help="wires#flag">?</button></div>';
  // The test DOM does no layout and would measure each element as empty, which isShowingOnScreen
  // rejects. With this mock every element reports the same box, so ring positions can be worked
  // out by hand.
  vi.spyOn(HTMLElement.prototype, "getBoundingClientRect").mockReturnValue(
    new DOMRect(100, 100, 50, 20),
  );
  detach = attachHelpHooks();
});
afterEach(() => {
  // Detaching also clears a spotlight that is still up, with its timer and frame loop, so the next
  // test starts without a ring.
  detach();
  vi.restoreAllMocks();
});

const ring = () => document.querySelector<HTMLElement>(".vdr-spotlight");
const toast = () => document.querySelector(".vdr-help-toast.is-on")?.textContent;
const tool = () => document.getElementById("tool") as HTMLElement;

test("Show me brings up one pane with the right drawing and rings the control", async () => {
  // Two panes first, so that showMe has to switch to the single layout itself.
  editorStore.getState().setLayout("double");
  const reveal = vi.fn(() => true);
  const unregister = registerShowMeReveal(reveal);
  await showMe({ mode: "plan", target: "tool", label: "x".repeat(200) });
  unregister();

  expect(editorStore.getState().scene.view).toMatchObject({ layout: "single", active: "plan" });
  expect(reveal).toHaveBeenCalledWith("tool");
  // The ring stands 6 pixels out on each side: 100 - 6 = 94 and 50 + 2 * 6 = 62.
  expect(ring()?.style).toMatchObject({ left: "94px", width: "62px" });
  expect(document.querySelector(".vdr-spotlight-tag")?.textContent).toHaveLength(80);
});

test.each([
  ["home", "tool", false, "That is on the welcome screen. It shows before a project is open."],
  ["plan", "tool", true, "Open a project first, then press Show me again."],
  ["-", "nowhere", false, "That part of the window isn't showing right now."],
])("Show me %s %s says why it can't", async (mode, target, isWelcomeScreen, message) => {
  if (isWelcomeScreen) document.body.insertAdjacentHTML("beforeend", '<main id="homeEmpty">');
  await showMe({ mode, target });
  expect([toast(), ring()]).toEqual([message, null]);
});

test("the press that takes a spotlight away reaches nothing else; the next one does", async () => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  const pressed = vi.fn();
  tool().addEventListener("pointerdown", pressed);
  const press = () => {
    tool().dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    tool().click();
  };
  await showMe({ target: "tool" });
  press();
  // The window's capture listeners take both the press and its click before the button hears them,
  // so its listener stays silent and no guide opens.
  expect([ring(), pressed.mock.calls.length, open.mock.calls.length]).toEqual([null, 0, 0]);

  // A press that became a drag has no click: the next click is not its own.
  await showMe({ target: "tool" });
  // This press clears the ring and leaves the next click marked for swallowing. The pointerdown
  // inside press() finds no spotlight and resets that mark, so its click opens the guide.
  tool().dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  press();
  expect(String(open.mock.calls[0]?.[0])).toMatch(/help\/help\.html#wires\/flag$/);
  expect(open).toHaveBeenCalledTimes(1);
});

test("the ring goes with its control", async () => {
  await showMe({ target: "tool" });
  tool().remove();
  // The frame loop notices the removed control only on its next turn, hence the wait.
  await vi.waitFor(() => expect(ring()).toBeNull());
});

// In an 800 by 600 window a 100 by 20 label may reach left 692 and top 572. Below gives 100 + 20 +
// 10 = 130; at the bottom edge 570 + 20 + 10 = 600 is too far, so above gives 570 - 10 - 20 = 540,
// and left -30 is held at the margin of 8.
test.each([
  ["below", { x: 100, y: 100, w: 40, h: 20 }, { left: 70, top: 130 }],
  ["above, at the bottom edge", { x: 0, y: 570, w: 40, h: 20 }, { left: 8, top: 540 }],
  ["right, beside a tall panel", { x: 0, y: 0, w: 200, h: 600 }, { left: 210, top: 290 }],
  ["left, beside a tall panel", { x: 600, y: 0, w: 200, h: 600 }, { left: 490, top: 290 }],
  ["inside the corner", { x: 0, y: 0, w: 800, h: 600 }, { left: 8, top: 8 }],
])("the label stands %s", (_, box, place) => {
  const tag = { width: 100, height: 20 };
  expect(placeSpotlightTag(box, tag, { width: 800, height: 600 })).toEqual(place);
});
