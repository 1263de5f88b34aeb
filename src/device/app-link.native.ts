/** What opens the app at one of its own addresses, also from elsewhere. */
export const toAppLink = (path: string) => `ruvak:/${path}`;
