/** How a panel slides when no finger holds it. */
export const PANEL_SLIDE = { duration: 220, curve: [0.25, 0.1, 0.25, 1] } as const;
