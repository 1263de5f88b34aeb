import drawings from "./drawings.json";

/** By the name of the icon: an SVG document that takes its one colour from where it stands. */
export const ACP_PROVIDER_ICON_SVGS: ReadonlyMap<string, string> = new Map(Object.entries(drawings));
