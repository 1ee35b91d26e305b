import { contextBridge, webUtils } from "electron";
import { makeDrawingBridge } from "../../bridge/drawingPageBridge";
import { preloadTransport } from "./preloadTransport";

/** Runs in the drawing page before its own code, in a world of its own. */
const { ondrel, ondrelLibraries } = makeDrawingBridge({
  ...preloadTransport,
  pathForFile: (file) => webUtils.getPathForFile(file as File),
});
contextBridge.exposeInMainWorld("ondrel", ondrel);
contextBridge.exposeInMainWorld("ondrelLibraries", ondrelLibraries);
