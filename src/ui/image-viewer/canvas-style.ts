/**
 * Fills the parent, centres the content and clips what reaches beyond.
 */
export const canvasStyle = {
  flex: 1,
  alignItems: "center",
  justifyContent: "center",
  overflow: "hidden",
} as const;
