import { StyleSheet } from "react-native-unistyles";

/** How everything looks that floats over the app. */
export const floatingLook = StyleSheet.create((theme) => ({
  surface: {
    backgroundColor: theme.colors.popover,
    borderWidth: theme.borderWidth[1],
    borderColor: theme.colors.borderAccent,
    borderRadius: theme.borderRadius.lg,
    ...theme.shadow.md,
    // The surface itself takes the focus only so that keys work in it, which needs no outline.
    _web: { outlineWidth: 0 },
  },
}));
