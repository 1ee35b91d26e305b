// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { eventually, mount, press } from "../../../../tests/fixtures/mount";
import { WhatsNewNotice } from "./WhatsNewNotice";

/**
 * Version 2.0.0 has one feature and 1.0.0 has none, so the two versions cover both outcomes. The
 * braces turn into a "Show me" button whose target, "nowhere", does not exist in the test's
 * document.
 */
const text = `# What's new
## 2.0.0
### Features
- Wires. {show - nowhere "Wire"}
### Fixes
None.
## 1.0.0
### Features
None.
`;

beforeEach(() => {
  // Builds a Response for each call, because a body can be read only once.
  vi.stubGlobal("fetch", async () => new Response(text));
});
afterEach(() => vi.unstubAllGlobals());

async function open(version: string, afterUpdate: boolean) {
  const onClose = vi.fn();
  const { redraw } = mount(<WhatsNewNotice {...{ version, afterUpdate, onClose }} />);
  const shown = () => document.querySelector("[role=dialog]")?.textContent ?? null;
  // Waits for either outcome, a dialog or a call of onClose. A call without arguments is recorded
  // as an empty array, which is truthy and so ends the wait.
  await eventually(() => expect(shown() ?? onClose.mock.lastCall).toBeTruthy());
  return { onClose, shown: shown(), redraw };
}

test("an update without new features says nothing; the menu always answers", async () => {
  const afterUpdate = await open("1.0.0", true);
  expect(afterUpdate.shown).toBeNull();
  expect(afterUpdate.onClose).toHaveBeenCalled();

  const fromMenu = await open("1.0.0", false);
  expect(fromMenu.shown).toContain("No new features in this version.");
});

test("the news lead to the guide, and their Show me closes them first", async () => {
  const opened = vi.spyOn(window, "open").mockReturnValue(null);
  const { shown, onClose, redraw } = await open("2.0.0", true);
  expect(shown).toMatch(/^What's new in 2\.0\.0\s*Wires\. Show me/);

  press("See what's new");
  expect(String(opened.mock.calls[0]?.[0])).toMatch(/#whats-new\/2-0-0$/);

  // Until here onClose was a bare mock, so the dialog stayed after the first press. Now it
  // unmounts the notice, as an owner would.
  onClose.mockImplementation(() => redraw(null));
  press("Show me");
  await vi.waitFor(() =>
    expect(document.querySelector(".vdr-help-toast")?.textContent).toMatch(/isn't showing/),
  );
});
