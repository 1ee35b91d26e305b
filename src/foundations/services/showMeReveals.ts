/**
 * Opens what hides the target of a "Show me" (a folded section, another tab) and answers whether
 * it opened something.
 */
type ShowMeReveal = (targetId: string) => boolean;

const reveals = new Set<{ reveal: ShowMeReveal }>();

/** Panels register while they are shown; the returned function takes the handler out. */
export function registerShowMeReveal(reveal: ShowMeReveal): () => void {
  const entry = { reveal };
  reveals.add(entry);
  return () => {
    reveals.delete(entry);
  };
}

/** True when something opened: the page needs a moment before the target can be measured. */
export function revealShowMeTarget(targetId: string): boolean {
  // All are asked: one may have to close a window that covers what another opens.
  return [...reveals].map(({ reveal }) => reveal(targetId)).includes(true);
}
