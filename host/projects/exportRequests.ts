/*
 * Answers the page's two export requests, for DXF drawings and for libraries, by one common path.
 * A table holds what differs between them; exportText reads the request, asks for a place,
 * completes the file name and writes the text. A dismissed dialog is a success marked as canceled,
 * while an error thrown on the way is answered through refuse.
 */
import type { BridgeResult } from "../../src/foundations/model/files/bridgeContract";
import type { RequestRegistry } from "../bridge/requestRegistry";
import type { DesktopShell, FileFilter } from "../desktop/desktopShell";
import { atomicWriteFile, type FileSystem } from "../files/atomicWrites";
import type { HostState } from "../hostState";
import { readSaveRequest, type WritablePaths } from "./projectRequests";
import { dialogParent, mayReplace } from "./replacingFiles";

interface ExportHost {
  requests: RequestRegistry;
  shell: DesktopShell;
  state: HostState;
  fs: FileSystem;
  /**
   * Used here to suggest a folder. This code does not allow the chosen path for later saves.
   */
  writablePaths: WritablePaths;
}

/** Writes exported drawings and library files where the user chooses. */
export function registerExportRequests(host: ExportHost): void {
  const kinds: ExportKind[] = [
    {
      channel: "ondrel:exportDxf",
      title: "Export DXF",
      defaultPath: "export.dxf",
      filter: { name: "DXF drawing", extensions: ["dxf"] },
      withEnding: (path) => (/\.dxf$/i.test(path) ? path : `${path}.dxf`),
      failure: "Could not export the file.",
    },
    {
      channel: "ondrel:exportLibrary",
      title: "Export library",
      defaultPath: "library.lmlib.json",
      filter: { name: "Lumora library", extensions: ["json"] },
      withEnding: (path) =>
        /\.lmlib\.json$/i.test(path) ? path : `${path.replace(/\.json$/i, "")}.lmlib.json`,
      failure: "Could not export the library.",
    },
  ];
  for (const kind of kinds) {
    host.requests.onRequest(kind.channel, {
      answer: (request) => exportText(host, kind, request),
      refuse: (error) => ({ ok: false, canceled: false, path: null, error }),
      failure: kind.failure,
    });
  }
}

interface ExportKind {
  channel: "ondrel:exportDxf" | "ondrel:exportLibrary";
  title: string;
  defaultPath: string;
  filter: FileFilter;
  /**
   * Must give back a complete path unchanged: a difference from the chosen one means that the save
   * dialog has asked about another file.
   */
  withEnding: (path: string) => string;
  failure: string;
}

async function exportText(
  host: ExportHost,
  kind: ExportKind,
  request: unknown,
): Promise<BridgeResult> {
  const { content, title, defaultPath } = readSaveRequest(request, kind);
  const chosen = await host.shell.dialogs.saveFile(dialogParent(host), {
    title,
    defaultPath: host.writablePaths.besideLast(defaultPath),
    filter: kind.filter,
  });
  // Null from a dismissed dialog passes through and is never given an ending.
  const path = chosen && kind.withEnding(chosen);
  // Both paths are needed to tell whether the name was completed after the dialog. Declining to
  // replace a file counts as canceling, just like closing the dialog.
  if (!path || !(await mayReplace(host, { chosen, path }))) {
    return { ok: true, canceled: true, path: null };
  }
  await atomicWriteFile(host.fs, path, content, { makeFolder: false });
  return { ok: true, canceled: false, path };
}
