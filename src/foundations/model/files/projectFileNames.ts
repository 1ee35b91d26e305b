const projectExtension = ".lumo";
/** Of project files under the program's former name: opened, never written. */
const legacyProjectExtension = ".krn";

/** Whether a name or path is one of a project file. */
export function isProjectFileName(name: string): boolean {
  return hasExtension(name, projectExtension) || hasExtension(name, legacyProjectExtension);
}

export function projectFileBaseName(projectName: string | undefined): string {
  return plainFileName(projectName?.trim() ?? "") || "lumora";
}

/** Letters and digits of every language stay; what a file system might refuse becomes "_". */
function plainFileName(name: string): string {
  return name.normalize().replace(/[^\p{L}\p{M}\p{N}_-]+/gu, "_");
}

export function defaultProjectFileName(projectName?: string): string {
  return projectFileBaseName(projectName) + projectExtension;
}

/** Where a project is saved: beside the old file when that has the former extension. */
export function withProjectExtension(path: string): string {
  if (hasExtension(path, projectExtension)) return path;
  return withoutExtension(path, legacyProjectExtension) + projectExtension;
}

export function copyPathForNewerFile(path: string): string {
  return `${withoutExtension(withProjectExtension(path), projectExtension)} copy${projectExtension}`;
}

/** The name of a download, from a name that the user typed. */
export function downloadProjectFileName(typedName: string): string {
  const name = withoutExtension(typedName.trim().replace(/[/\\]/g, ""), legacyProjectExtension);
  if (!name) return defaultProjectFileName();
  if (hasExtension(name, projectExtension)) return name.split(".").map(plainFileName).join(".");
  const plain = plainFileName(name).replace(/^_+|_+$/g, "");
  return (plain || projectFileBaseName(undefined)) + projectExtension;
}

export function exportFileName(
  projectName: string | undefined,
  suffix: string,
  extension = "dxf",
): string {
  return `${projectFileBaseName(projectName)}-${suffix}.${extension}`;
}

function hasExtension(path: string, extension: string): boolean {
  return path.toLowerCase().endsWith(extension);
}

function withoutExtension(path: string, extension: string): string {
  return hasExtension(path, extension) ? path.slice(0, -extension.length) : path;
}

export function sameProjectPath(
  a: string | null | undefined,
  b: string | null | undefined,
  ignoreCase: boolean,
): boolean {
  if (!a || !b) return false;
  if (!ignoreCase) return a === b;
  const plain = (path: string) => path.replaceAll("\\", "/").toLowerCase();
  return plain(a) === plain(b);
}

/** Whether two spellings of a path name one file: on Windows and macOS, not on Linux. */
export function pathsIgnoreCase(userAgent: string): boolean {
  return !/linux/i.test(userAgent) || /android/i.test(userAgent);
}
