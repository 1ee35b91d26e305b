/** What happened, and what the user can do, by the system's code. */
const sentences: Readonly<Record<string, string>> = {
  ENOSPC: "The disk is full. Free some space on it, and try again.",
  EDQUOT: "Your space on this disk is used up. Free some, and try again.",
  EACCES:
    "You have no permission for this file or its folder. Change that, or choose another place.",
  EPERM:
    "You have no permission for this file or its folder. Change that, or choose another place.",
  EROFS: "This disk can only be read. Choose another one.",
  ENAMETOOLONG: "The name is too long. Choose a shorter one.",
  ENOENT: "The file or its folder is no longer there. Choose another place.",
  ENOTDIR: "The folder is no longer there. Choose another place.",
  EISDIR: "There is a folder of this name. Choose another name.",
  EBUSY: "Another program is using the file. Close it there, and try again.",
  EIO: "The disk doesn't answer as it should. Check it, or choose another one.",
  ENXIO: "The disk doesn't answer. Connect it again, or choose another one.",
  ETIMEDOUT: "The server doesn't answer. Connect to it again, or choose another place.",
  EHOSTDOWN: "The server doesn't answer. Connect to it again, or choose another place.",
  ESTALE: "The folder was moved on its server. Connect to it again, or choose another place.",
};

/** A sentence for the user in place of the system's own words, or null for other failures. */
export function fileFailureSentence(error: unknown): string | null {
  return sentences[errorCode(error)] ?? null;
}

/** The system's code of a failure, such as "ENOENT", or empty text. */
export function errorCode(error: unknown): string {
  const code = error instanceof Error && "code" in error ? error.code : "";
  return typeof code === "string" ? code : "";
}

/** Somebody else holds the file, as a rule only for a moment. */
export const isBusy = (error: unknown): boolean =>
  ["EPERM", "EBUSY", "EACCES"].includes(errorCode(error));
