/*
 * Draws the message box or the file dialog that the link's settings describe, and passes the
 * link's transport on to it.
 */
import type { DialogContent } from "../dialogMessages";
import dialogStyles from "../inPage/dialogs.css?inline";
import { styleSheet } from "../inPage/elements";
import { drawFileDialog } from "../inPage/fileDialog";
import { drawMessage } from "../inPage/messageDialog";
import { preparePage } from "../inPage/pageSetup";

/** Draws a dialog in a window of its own. */
preparePage((link) => {
  if (location.pathname !== "/dialog") return;
  const content = link.settings.dialog as DialogContent;
  document.adoptedStyleSheets.push(styleSheet(dialogStyles));
  // The body may not exist yet when this runs, so whatever touches it waits for the parsed
  // document.
  document.addEventListener("DOMContentLoaded", () => {
    document.body.dataset.ground = "raised";
    if (content.kind === "message") drawMessage(content, link.transport);
    else drawFileDialog(content, link.transport);
  });
});
