/** A phone's app is whole. */
export async function goToNewerPage(): Promise<void> {}
