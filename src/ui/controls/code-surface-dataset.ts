/** Marks what shows code: on a page the element gets this as a data attribute. */
export const CODE_SURFACE_DATASET = { rmono: "" };
