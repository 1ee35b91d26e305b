import type { ReactNode, ReactPortal } from "react";
import { createPortal } from "react-dom";

/** Draws content above all panels, so that a dialog opened inside a scrolling panel is not cut. */
export function renderInPageBody(content: ReactNode): ReactNode | ReactPortal {
  if (typeof document === "undefined" || !document.body) return content;
  return createPortal(content, document.body);
}
