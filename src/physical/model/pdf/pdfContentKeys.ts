/** Fonts and pictures of vector pages are kept once, as texts, under a key made from their content. */

/** The same font, met on several pages, is kept once under the key of its bytes. */
export function fontContentKey(bytes: Uint8Array): string {
  return contentKey(bytes.length, (i) => bytes[i] ?? 0);
}

export function imageContentKey(dataUrl: string): string {
  return `img${contentKey(dataUrl.length, (i) => dataUrl.charCodeAt(i))}`;
}

const FNV_OFFSET = 2166136261;
const FNV_PRIME = 16777619;

/** Two hashes of 32 bits, one from each end: a single one would meet by chance too often. */
function contentKey(length: number, codeAt: (index: number) => number): string {
  let forwards = FNV_OFFSET;
  let backwards = FNV_PRIME ^ length;
  for (let i = 0; i < length; i++) {
    forwards = Math.imul(forwards ^ codeAt(i), FNV_PRIME);
    backwards = Math.imul(backwards ^ codeAt(length - 1 - i), FNV_PRIME);
  }
  return hexWord(forwards) + hexWord(backwards);
}

function hexWord(hash: number): string {
  return (hash >>> 0).toString(16).padStart(8, "0");
}
