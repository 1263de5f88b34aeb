/** Not much longer: the address of a download is good for a minute only. */
const PATIENCE_MS = 10_000;

/**
 * Whether anything answers at a host's address. Led to one where nothing does, a browser would leave the app for its own
 * page of errors. An encrypted page may not ask plain addresses, so there all of them count as within reach.
 */
export async function isWithinReach(baseUrl: string): Promise<boolean> {
  const canAsk = location.protocol === "http:" || baseUrl.startsWith("https:");
  if (!canAsk || baseUrl === location.origin) return true;
  const question = fetch(baseUrl, {
    method: "HEAD",
    mode: "no-cors",
    credentials: "omit",
    signal: AbortSignal.timeout(PATIENCE_MS),
  });
  return question.then(
    () => true,
    () => false,
  );
}
