import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TitlebarSpace } from "@/chrome/window/titlebar-space";
import { LogoShimmer } from "./logo-shimmer";
import { latePage } from "@/ui/late-page";

const StartupErrorScreen = latePage(async () => (await import("./startup-error-screen")).StartupErrorScreen);

interface Props {
  /** Where given, a failed start is shown with what can be done about it. */
  bootstrapState?: { splashError: string | null; retry: () => void };
}

/** Stands where the app has no screen to show yet. */
export function StartupSplashScreen({ bootstrapState }: Props) {
  if (bootstrapState && bootstrapState.splashError !== null) {
    return (
      <>
        <TitlebarSpace />
        <StartupErrorScreen error={bootstrapState.splashError} onRetry={bootstrapState.retry} />
      </>
    );
  }
  return (
    <View style={styles.splash} testID="startup-splash">
      <View style={styles.titlebar}>
        <TitlebarSpace />
      </View>
      <LogoShimmer />
    </View>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  // The logo stands in the middle of the window.
  titlebar: { position: "absolute", top: 0, left: 0, right: 0 },
  splash: { flex: 1, alignItems: "center", justifyContent: "center", backgroundColor: colors.surface0 },
}));
