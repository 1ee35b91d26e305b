import { createContext } from "react";
import type { Id } from "../../model/scene";

/** Whether the drawing stands in the active pane. One in a dialog has no panes beside it. */
export const ActivePane = createContext(true);

/** The page that the pane shows */
export const ShownPage = createContext<Id | null>(null);
