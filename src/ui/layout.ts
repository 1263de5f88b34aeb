import { breakpoints } from "./theme/breakpoints";

/** The same width as in styles, so that a header's size and its buttons change together. */
export const COMPACT_FORM_FACTOR_WIDTH = breakpoints.md;

/** The widest a conversation grows. */
export const MAX_CONTENT_WIDTH = 800;

export const HEADER_INNER_HEIGHT = 44;
export const HEADER_INNER_HEIGHT_MOBILE = 52;
export const HEADER_TOP_PADDING_MOBILE = 4;
export const FOOTER_HEIGHT = 72;
export const WORKSPACE_SECONDARY_HEADER_HEIGHT = 36;

export const SETTINGS_DESKTOP_SIDEBAR_WIDTH = 252;
/** Beside the app's sidebar; in less room the settings take the window alone. */
export const SETTINGS_DESKTOP_SPLIT_MIN_WIDTH = 720;

/** The corner that macOS draws its three window buttons in. */
export const DESKTOP_TRAFFIC_LIGHT_WIDTH = 76;
export const DESKTOP_TRAFFIC_LIGHT_HEIGHT = HEADER_INNER_HEIGHT;
