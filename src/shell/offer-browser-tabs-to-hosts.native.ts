/** A phone has no pages that an agent could use. */
export function offerBrowserTabsToHosts(): void {}
