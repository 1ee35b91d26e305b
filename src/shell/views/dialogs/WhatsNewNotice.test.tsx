// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { eventually, mount, press } from "../../../../tests/fixtures/mount";
import { WhatsNewNotice } from "./WhatsNewNotice";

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
  vi.stubGlobal("fetch", async () => new Response(text));
});
afterEach(() => vi.unstubAllGlobals());

async function open(version: string, afterUpdate: boolean) {
  const onClose = vi.fn();
  mount(<WhatsNewNotice version={version} afterUpdate={afterUpdate} onClose={onClose} />);
  const shown = () => document.querySelector("[role=dialog]")?.textContent ?? null;
  await eventually(() => expect(shown() ?? onClose.mock.lastCall).toBeTruthy());
  return { onClose, shown: shown() };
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
  const { shown, onClose } = await open("2.0.0", true);
  expect(shown).toMatch(/^What's new in 2\.0\.0\s*Wires\. Show me/);

  press("Show me");
  expect(onClose).toHaveBeenCalledTimes(1);
  await vi.waitFor(() =>
    expect(document.querySelector(".vdr-help-toast")?.textContent).toMatch(/isn't showing/),
  );
  press("See what's new");
  expect(String(opened.mock.calls[0]?.[0])).toMatch(/#whats-new\/2-0-0$/);
});
