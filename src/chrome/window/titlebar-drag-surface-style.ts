/** For a surface whose empty parts move the desktop window. */
export const titlebarDragSurfaceStyle = { cursor: "default", WebkitAppRegion: "drag" } as const;
