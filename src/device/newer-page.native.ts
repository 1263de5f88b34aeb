/** A phone's app loads no newer pages. */
export const hasNewerPage = async (): Promise<boolean> => false;

export function goToNewerPage(): void {}
