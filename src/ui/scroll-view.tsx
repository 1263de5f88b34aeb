import type { ComponentProps } from "react";
// oxlint-disable-next-line no-restricted-imports -- all others take this one
import { ScrollView as NativeScrollView } from "react-native";
import { useHorizontalScrollReports } from "./horizontal-scroll";

/** Scrolls, and while the keyboard is up lets the first tap on a button press it, not only close the keyboard. */
export function ScrollView(props: ComponentProps<typeof NativeScrollView>) {
  const reports = useHorizontalScrollReports();
  return <NativeScrollView keyboardShouldPersistTaps="handled" {...(props.horizontal && reports)} {...props} />;
}
