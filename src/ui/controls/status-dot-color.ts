import type { Theme } from "../theme/themes";

/** A filled dot that stands alone, a dot on an icon's corner, and the sign shown in a dot's place. */
export const STATUS_INDICATOR_FILLED_DOT_SIZE = 6;
export const STATUS_INDICATOR_DOT_SIZE = 8;
export const STATUS_INDICATOR_ALERT_SIZE = 12;

interface StatusDot {
  theme: Theme;
  bucket: string | null | undefined;
  showDoneAsInactive?: boolean;
}

/** Null: no mark is drawn. */
export function getStatusDotColor({ theme: { colors }, bucket, showDoneAsInactive = false }: StatusDot): string | null {
  switch (bucket) {
    case "needs_input":
      return colors.statusDotWarning;
    case "failed":
      return colors.statusDotDanger;
    case "running":
      return colors.statusDotRunning;
    case "attention":
      return colors.statusDotSuccess;
    case "done":
      // The colour of lines could not be seen on a highlighted row.
      return showDoneAsInactive ? colors.foregroundExtraMuted : null;
    default:
      return null;
  }
}
