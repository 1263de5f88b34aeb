import type { Theme } from "../theme/themes";

/** For `uniProps` of an icon that the style runtime wraps. */
export const mutedIconColorMapping = ({ colors }: Theme) => ({ color: colors.foregroundMuted });
export const extraMutedIconColorMapping = ({ colors }: Theme) => ({ color: colors.foregroundExtraMuted });
