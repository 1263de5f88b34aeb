let firstNeeds: Promise<unknown> = Promise.resolve();

/** What the first screens need has the line for itself: whatever is fetched ahead of its use comes after it. */
export function fetchFirst(needs: Promise<unknown>): void {
  firstNeeds = needs;
}

/** Resolves when the first screens have all that they need, or could not get it. */
export async function waitForFirstScreens(): Promise<void> {
  await firstNeeds.catch(() => {});
}
