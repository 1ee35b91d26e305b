import { makeHelpBridge } from "../../../bridge/helpPageBridge";
import { installBridge, preparePage } from "../inPage/pageSetup";

/** Runs in the guide's page before its own code. */
preparePage((link) => installBridge(makeHelpBridge(link.transport)));
