// A phone's field tells all of it by itself.

export const hasFocus = (_field: object | null) => false;
export const isTextSelectedAbove = (_field: object | null) => false;
export const readSelection = (_field: object | null) => null;
export const growWithText = (_field: object | null) => {};
