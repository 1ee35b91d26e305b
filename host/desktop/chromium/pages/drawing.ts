import { makeDrawingBridge } from "../../../bridge/drawingPageBridge";
import { installBridge, preparePage } from "../inPage/pageSetup";

/** Runs in the drawing page before its own code. */
preparePage((link) => installBridge(makeDrawingBridge(link.transport)));
