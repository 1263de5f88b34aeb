import { StyleSheet } from "react-native-unistyles";

/** How everything looks that floats over the app. */
export const floatingLook = StyleSheet.create((theme) => ({
  surface: {
    backgroundColor: theme.colors.popover,
    borderWidth: theme.borderWidth[1],
    borderColor: theme.colors.borderAccent,
    borderRadius: theme.borderRadius.lg,
    ...theme.shadow.md,
    // It holds the focus only for its content's sake.
    _web: { outlineWidth: 0 },
  },
}));
