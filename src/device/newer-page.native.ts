/** A phone's app loads no newer pages. */
export async function goToNewerPage(): Promise<void> {}
