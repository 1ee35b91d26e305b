/** What the user must hear of his libraries, whichever window shows it. */

const noticeListeners = new Set<(text: string) => void>();
let queuedNotices: string[] = [];

/** Waits for the window's frame when that does not listen yet. */
export function postLibraryNotice(text: string): void {
  if (noticeListeners.size === 0) queuedNotices.push(text);
  for (const listener of [...noticeListeners]) listener(text);
}

/** Returns the function that ends the subscription. */
export function onLibraryNotice(listener: (text: string) => void): () => void {
  noticeListeners.add(listener);
  const waiting = queuedNotices;
  queuedNotices = [];
  for (const text of waiting) listener(text);
  return () => noticeListeners.delete(listener);
}
