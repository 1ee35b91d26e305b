/** What an error says, for a notice; the fallback where it says nothing. */
export function errorText(error: unknown, fallback = ""): string {
  return (error instanceof Error && error.message) || fallback;
}
