import { offerNewerPage } from "./offer-newer-page";

/** How long until a piece that has not come is asked for again. */
const RETRY_MS = 2000;

/**
 * For React's `lazy`: where the code of such a component does not come, React gives up all that is drawn around it. The
 * host that serves the page may be away for a moment only, so this asks until the code is there.
 */
export async function fetchAtLast<Code>(fetchCode: () => Promise<Code>, isFirst = true): Promise<Code> {
  try {
    return await fetchCode();
  } catch (error) {
    console.warn("[LateCode] A piece of the app has not come yet", error);
    await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
    if (isFirst) await offerNewerPage();
    return fetchAtLast(fetchCode, false);
  }
}
