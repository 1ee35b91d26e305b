/*
 * Checks that text is decoded as UTF-8 first, and by the header's code page only when its bytes
 * aren't valid UTF-8.
 */
import { expect, test } from "vitest";
import { decodeDxfFile } from "./dxfEncoding";

const header = (page: string) => Buffer.from(`9\n$DWGCODEPAGE\n3\n${page}\n`);

test.each([
  ["UTF-8", header("ANSI_1252"), Buffer.from("Geprüft"), "Geprüft"],
  ["the western code page", header("ANSI_1252"), Buffer.from("Geprüft", "latin1"), "Geprüft"],
  ["the Cyrillic one", header("ANSI_1251"), Buffer.from([0xcb, 0xe8, 0xf1, 0xf2]), "Лист"],
  ["an unknown one", header("ANSI_99999"), Buffer.from("Geprüft", "latin1"), "Geprüft"],
])("words in %s are read", (_, start, written, text) => {
  const bytes = new Uint8Array(Buffer.concat([start, written])).buffer;
  expect(decodeDxfFile(bytes).split("\n").at(-1)).toBe(text);
});
