import { ipcRenderer } from "electron";
import type { BridgeTransport } from "../../bridge/drawingPageBridge";

/** Carries the messages of a page's bridge objects to the host and back. */
export const preloadTransport: Omit<BridgeTransport, "pathForFile"> = {
  request: (channel, ...values) => ipcRenderer.invoke(channel, ...values),
  send: (channel, ...values) => ipcRenderer.send(channel, ...values),
  listen(channel, listener) {
    const entry = (_event: unknown, value: unknown) => listener(value);
    ipcRenderer.on(channel, entry);
    return () => void ipcRenderer.off(channel, entry);
  },
};
