const LOOKED_AT = 1 << 16;

/**
 * Whether a file ends too early, as one that was sent or copied only in part. Every PDF ends with the
 * place of its list of contents. Files made for the web have one near their start as well, so that
 * half of them can be read like a whole.
 */
export function isPdfCutOff(file: Uint8Array): boolean {
  const letters = new TextDecoder("latin1").decode(file.subarray(-LOOKED_AT));
  const place = letters.lastIndexOf("startxref");
  return place < 0 || /\d \d+ obj\b/.test(letters.slice(place));
}
