/*
 * Frames the gallery's pages with the app's providers, a title bar with a theme picker, and a
 * scrolling area where the router puts the current page. It also exports pieces for building such
 * pages: links, a picture held in the code, simulated streaming, and simple layout boxes. The
 * theme is set in the Unistyles runtime rather than in React state, and the picker reads it back
 * from there.
 */
import { router, Slot } from "expo-router";
import { useEffect, useState, type ReactNode } from "react";
import { Text, View, type TextProps } from "react-native";
import { ScrollView } from "@/ui/scroll-view";
import { StyleSheet, UnistylesRuntime, useUnistyles } from "react-native-unistyles";
import { Providers } from "@/shell/providers";
import { Button } from "@/ui/controls/button";
import { THEME_OPTIONS, type ThemeOption } from "@/ui/theme/theme-options";

function showTheme({ styleThemeName }: ThemeOption) {
  // An option without a style theme name means following the system. Adaptive themes have to be
  // off before a theme is set by name, so this call comes first.
  UnistylesRuntime.setAdaptiveThemes(!styleThemeName);
  if (styleThemeName) UnistylesRuntime.setTheme(styleThemeName);
}

function ThemePicker() {
  const { hasAdaptiveThemes, themeName } = useUnistyles().rt;
  // Undefined while the system decides, which matches the option that has no style theme name and
  // so highlights its button.
  const shown = hasAdaptiveThemes ? undefined : themeName;
  return (
    <View style={styles.themes}>
      {THEME_OPTIONS.map((option) => (
        <Button
          key={option.name}
          size="xs"
          variant={option.styleThemeName === shown ? "default" : "outline"}
          onPress={() => showTheme(option)}
        >
          {option.name}
        </Button>
      ))}
    </View>
  );
}

/** Leads to a page of the gallery, which keeps the chosen theme. */
export function PageLink({ path, ...text }: TextProps & { path: string }) {
  return (
    <Text
      {...text}
      {...{ href: path }}
      onPress={(event) => {
        // The href alone would make the browser load the page from scratch and lose the chosen
        // theme. The router changes the page within the running app instead.
        event.preventDefault();
        router.push(path as never);
      }}
    />
  );
}

export default function GalleryLayout() {
  return (
    <Providers>
      <View style={styles.page}>
        <View style={styles.bar}>
          <PageLink path="/" style={styles.title}>
            Gallery
          </PageLink>
          <ThemePicker />
        </View>
        <ScrollView contentContainerStyle={styles.content}>
          <Slot />
        </ScrollView>
      </View>
    </Providers>
  );
}

/** 640 by 160, without the network. */
export const picture =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAoAAAACgAQMAAACmME9/AAAAA1BMVEUmiuD63JUxAAAAI0lEQVR42u3BMQEAAADCoPVPbQdvoAAAAAAAAAAAAAAAAOA3MqAAARCd10kAAAAASUVORK5CYII=";

/**
 * The children are a function that gets the part of the text shown so far, and whether that is all
 * of it.
 */
interface StreamedTextProps {
  text: string;
  children: (shown: string, isComplete: boolean) => ReactNode;
}

/** A text that comes in pieces, uneven as from a host. */
export function StreamedText({ text, children }: StreamedTextProps) {
  const [length, setLength] = useState(0);
  const [isRunning, setRunning] = useState(false);
  // Compares with >= because the last step may go past the end. The slice below stops at the end
  // of the text anyway. An empty text is complete from the start.
  const isComplete = length >= text.length;
  useEffect(() => {
    if (!isRunning || isComplete) return;
    // Adds 20 to 79 letters every 150 milliseconds, so a text of 100 letters takes two to five
    // steps. The updater form is needed because the effect does not run again for each new length.
    const timer = setInterval(() => setLength((before) => before + 20 + Math.floor(Math.random() * 60)), 150);
    // Runs when the text is complete or the component goes away, and so ends the timer in both
    // cases.
    return () => clearInterval(timer);
  }, [isRunning, isComplete]);
  const start = () => {
    // Also what restarts a finished text: the running flag is still true then, and the length of 0
    // makes the text incomplete, which runs the effect again. During a stream the same timer goes
    // on from 0.
    setLength(0);
    setRunning(true);
  };
  return (
    <>
      <Row>
        <Button size="sm" onPress={start}>
          {`Stream ${text.length} letters`}
        </Button>
      </Row>
      {children(text.slice(0, length), isComplete)}
    </>
  );
}

/** One control in its states, under its name. */
export function Exhibit({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.exhibit}>
      <Text style={styles.exhibitTitle}>{title}</Text>
      {children}
    </View>
  );
}

/** Things side by side, which wrap where the window is narrow. */
export function Row({ children }: { children: ReactNode }) {
  return <View style={styles.row}>{children}</View>;
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  page: { flex: 1, backgroundColor: colors.surface0 },
  bar: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    gap: spacing[3],
    paddingHorizontal: spacing[4],
    paddingVertical: spacing[2],
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  title: { color: colors.foreground, ...text.heading },
  themes: { flexShrink: 1, flexDirection: "row", flexWrap: "wrap", gap: spacing[1] },
  content: { padding: spacing[4], gap: spacing[8], maxWidth: 960 },
  exhibit: { gap: spacing[3] },
  exhibitTitle: { color: colors.foregroundMuted, ...text.captionStrong },
  row: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: spacing[3] },
}));
