/** A parameter of an address, which may be there more than once; empty unless it is one text. */
export const textOf = (parameter: string | string[] | undefined) => (typeof parameter === "string" ? parameter : "");
