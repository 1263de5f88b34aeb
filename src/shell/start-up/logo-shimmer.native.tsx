/*
 * Draws the logo twice at one size, muted below and in the full foreground colour above. The upper
 * copy goes through WanderingWindow, so the light is really a moving view of the brighter logo.
 */
import { StyleSheet, View } from "react-native";
import { useUnistyles } from "react-native-unistyles";
import { RuvakLogo } from "@/ui/ruvak-logo";
import { WanderingWindow } from "@/ui/wandering-window";
import { BAND_WIDTH, LOGO_BOX, SWEEP_MS } from "./logo-shimmer-box";

/** The logo, with a light that wanders over it. */
export function LogoShimmer() {
  const { foreground, foregroundMuted } = useUnistyles().theme.colors;
  return (
    <View style={styles.box}>
      <RuvakLogo size={LOGO_BOX} color={foregroundMuted} />
      <WanderingWindow width={LOGO_BOX} peakWidth={BAND_WIDTH} seconds={SWEEP_MS / 1000}>
        <RuvakLogo size={LOGO_BOX} color={foreground} />
      </WanderingWindow>
    </View>
  );
}

/**
 * Whatever reaches past the logo is clipped, as the band is 120 wide and the box only 96.
 */
const styles = StyleSheet.create({ box: { width: LOGO_BOX, height: LOGO_BOX, overflow: "hidden" } });
