import { contextBridge } from "electron";
import { makeHelpBridge } from "../../bridge/helpPageBridge";
import { preloadTransport } from "./preloadTransport";

/** Runs in the guide's page before its own code, in a world of its own. */
contextBridge.exposeInMainWorld("lumoraHelp", makeHelpBridge(preloadTransport).lumoraHelp);
