import { randomUUID } from "node:crypto";
import { mkdir, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { promisify } from "node:util";
import { gunzip } from "node:zlib";
import type { ProtocolSession } from "./devtoolsPipe";

/**
 * Long texts, such as a project with its pictures, take files' ways between page and host: as
 * protocol messages, fifty megabytes would block the page for seconds.
 */

const unpack = promisify(gunzip);

/** Each answer of the browser holds a part of the text in base64. */
const PART_BYTES = 4_000_000;

/** Reads the text that a page has packed into a blob. */
export async function readPageBlob(session: ProtocolSession, objectId: string): Promise<string> {
  const { uuid } = await session.send<{ uuid: string }>("IO.resolveBlob", { objectId });
  const handle = `blob:${uuid}`;
  const parts: Buffer[] = [];
  for (let isRead = false; !isRead; ) {
    const part = await session.send<{ data: string; base64Encoded?: boolean; eof: boolean }>(
      "IO.read",
      { handle, size: PART_BYTES },
    );
    parts.push(Buffer.from(part.data, part.base64Encoded ? "base64" : "utf8"));
    isRead = part.eof;
  }
  await session.send("IO.close", { handle }).catch(() => {});
  return (await unpack(Buffer.concat(parts))).toString("utf8");
}

/**
 * Lets a page read a text as a file that was chosen in it. The file is the user's alone, and goes as
 * soon as the page has read it. False when the disk takes no file.
 */
export async function handTextToPage(
  session: ProtocolSession,
  { text, folder, fieldId }: { text: string; folder: string; fieldId: string },
  read: () => Promise<unknown>,
): Promise<boolean> {
  const file = join(folder, randomUUID());
  try {
    if (!(await isWritten(file, text))) return false;
    await session.send("DOM.setFileInputFiles", { files: [file], objectId: fieldId });
    await read();
    return true;
  } finally {
    await rm(file, { force: true }).catch(() => {});
  }
}

async function isWritten(file: string, text: string): Promise<boolean> {
  try {
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, text, { mode: 0o600 });
    return true;
  } catch {
    return false;
  }
}
