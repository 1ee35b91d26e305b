import type { BridgeTransport } from "../../../bridge/drawingPageBridge";
import type { DialogContent } from "../dialogMessages";
import { element } from "./elements";

type Message = Extract<DialogContent, { kind: "message" }>;

/** A sentence, what it means, and the buttons to answer it. */
export function drawMessage(content: Message, transport: BridgeTransport): void {
  document.title = "Lumora";
  const settle = (answer: number) => transport.send("dialog:settle", answer);
  const buttons = content.buttons.map((label, index) => {
    const isDefault = index === content.defaultId;
    const button = element("button", isDefault ? "button primary" : "button", {}, label);
    button.addEventListener("click", () => settle(index));
    return button;
  });
  const defaultButton = buttons[content.defaultId];
  // The primary button stands last, as in the window's own dialogs.
  const shown = buttons.filter((button) => button !== defaultButton);
  if (defaultButton) shown.push(defaultButton);
  const box = element(
    "main",
    "message",
    { role: "alertdialog", "aria-labelledby": "message", "aria-describedby": "detail" },
    element("h1", "heading", { id: "message" }, content.message),
    element("p", "detail", { id: "detail" }, content.detail),
    element("div", "buttons", {}, ...shown),
  );
  document.body.append(box);
  defaultButton?.focus();

  addEventListener("keydown", (event) => {
    const at = shown.indexOf(document.activeElement as HTMLButtonElement);
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (event.key === "Escape") settle(content.cancelId);
    else if (step) shown[(at + step + shown.length) % shown.length]?.focus();
  });
  // The window was opened before anybody knew how long the text is.
  const missing = box.scrollHeight - innerHeight;
  if (missing !== 0) resizeBy(0, missing);
}
