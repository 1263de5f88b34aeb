import { useState } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ComposerDock } from "@/chrome/composer-dock/composer-dock";
import { MenuHeader } from "@/chrome/header/menu-header";
import { WindowSidebarMenuToggle } from "@/chrome/header/sidebar-menu-toggle";
import { DesktopWindowControls } from "@/chrome/window/desktop-window-controls";
import type { DesktopWindowChromeMode } from "@/device/desktop-bridge";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { WindowChromeRootRegion } from "@/ui/window-regions/window-chrome-region";
import { resolveWindowChromeObstruction } from "@/ui/window-regions/window-chrome-obstruction";
import { WindowChromeObstructionContext, WindowChromeStateContext } from "@/ui/window-regions/window-chrome-provider";
import { Exhibit, Row } from "./_layout";

const modes: DesktopWindowChromeMode[] = ["native-mac", "custom-windows", "custom-linux"];

/** The headers as they are in each system's window. The buttons of the last chosen one stand in the page's corner. */
function Headers() {
  const [shown, setShown] = useState<DesktopWindowChromeMode | null>(null);
  const [isMaximized, setIsMaximized] = useState(false);
  const state = { mode: shown, isFullscreen: false, isMaximized };
  return (
    <WindowChromeStateContext value={state}>
      <Row>
        {modes.map((mode) => (
          <Button key={mode} size="sm" onPress={() => setShown(mode)}>
            {mode}
          </Button>
        ))}
        <Button size="sm" onPress={() => setIsMaximized(!isMaximized)}>
          Maximized
        </Button>
      </Row>
      <WindowChromeObstructionContext value={resolveWindowChromeObstruction(state)}>
        <WindowChromeRootRegion corners="both">
          <MenuHeader title="Schedules" rightContent={<Button size="xs">New</Button>} />
          <MenuHeader title="Without a line" borderless />
        </WindowChromeRootRegion>
        <DesktopWindowControls />
      </WindowChromeObstructionContext>
    </WindowChromeStateContext>
  );
}

export default function WindowPage() {
  return (
    <>
      <Exhibit title="Headers">
        <Headers />
      </Exhibit>
      <Exhibit title="The toggle beside the buttons of macOS">
        <Row>
          <WindowSidebarMenuToggle testID="window-toggle" nativeID="window-toggle" style={styles.toggle} />
        </Row>
      </Exhibit>
      <Exhibit title="Composer dock">
        <View style={styles.dock}>
          <ComposerDock>
            <Text style={styles.text}>The conversation ends right above the composer.</Text>
            <FormTextInput accessibilityLabel="Message" placeholder="Message" />
          </ComposerDock>
        </View>
        <View style={styles.dock}>
          <ComposerDock centered>
            <View style={styles.form}>
              <Text style={styles.text}>A form scrolls when it has no room; the composer keeps its height.</Text>
            </View>
            <FormTextInput accessibilityLabel="First message" placeholder="First message" />
          </ComposerDock>
        </View>
      </Exhibit>
    </>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  toggle: { marginLeft: 0 },
  dock: { height: 260, borderWidth: 1, borderColor: colors.border },
  form: { height: 400, padding: spacing[4], backgroundColor: colors.surface1 },
  text: { padding: spacing[4], color: colors.foreground, ...text.body },
}));
