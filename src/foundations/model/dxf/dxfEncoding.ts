/** Code pages whose name isn't that of Windows with the same number. */
const asianEncodings: Readonly<Record<string, string>> = {
  932: "shift_jis",
  936: "gbk",
  949: "euc-kr",
  950: "big5",
};

/**
 * The text of a DXF file. Since 2007 they are written in UTF-8; older formats, which many offices
 * still exchange, use the code page that their header names.
 */
export function decodeDxfFile(bytes: ArrayBuffer): string {
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    const western = new TextDecoder("windows-1252").decode(bytes);
    const codePage = /\$DWGCODEPAGE\s+3\s+ANSI_(\d+)/i.exec(western)?.[1] ?? "1252";
    return decodeAs(asianEncodings[codePage] ?? `windows-${codePage}`, bytes) ?? western;
  }
}

/** Null for an encoding that doesn't exist */
function decodeAs(encoding: string, bytes: ArrayBuffer): string | null {
  try {
    return new TextDecoder(encoding).decode(bytes);
  } catch {
    return null;
  }
}
