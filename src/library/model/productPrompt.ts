import type { FolderPath } from "./libraryFolders";

export function productPrompt(folders: readonly FolderPath[]): string {
  return folders.map((path) => path.join(" / ")).join("\n");
}
