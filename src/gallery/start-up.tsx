/*
 * Shows the logo in three sizes and the splash screen, both while starting and after a failed
 * start. The failure waits for a press, because it puts a global object in place that the rest of
 * the app could see.
 */
import { useState } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { StartupSplashScreen } from "@/shell/start-up/startup-splash-screen";
import { Button } from "@/ui/controls/button";
import { RuvakLogo } from "@/ui/ruvak-logo";
import { Exhibit, Row } from "./_layout";

/**
 * Lives outside the component, so the screen gets the same object on each render.
 */
const failed = { splashError: "Port 6767 is in use.", retry: () => {} };

/** Plays the desktop shell, whose log the screen reads, from then on. */
function FailedStart() {
  const [hasFailed, setHasFailed] = useState(false);
  function fail() {
    const log = { logPath: "/home/me/.ruvak/logs/daemon.log", contents: "Starting\nPort 6767 is in use.\n" };
    // Answers any command with the same log. It must be in place before the state changes, since
    // that change is what mounts the screen. It also replaces a `desktop` already there and is not
    // taken away again.
    Object.assign(globalThis, { desktop: { platform: "linux", invoke: async () => log } });
    setHasFailed(true);
  }
  if (!hasFailed) return <Button onPress={fail}>Fail to start</Button>;
  return (
    <View style={styles.screen}>
      <StartupSplashScreen bootstrapState={failed} />
    </View>
  );
}

export default function StartUpPage() {
  return (
    <>
      <Exhibit title="Logo">
        <Row>
          <RuvakLogo size={96} />
          <RuvakLogo size={52} />
          <RuvakLogo size={16} color="#888888" />
        </Row>
      </Exhibit>
      <Exhibit title="Splash">
        <View style={styles.screen}>
          <StartupSplashScreen />
        </View>
      </Exhibit>
      <Exhibit title="Failed start">
        <FailedStart />
      </Exhibit>
    </>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  screen: { height: 640, borderWidth: 1, borderColor: colors.border },
}));
