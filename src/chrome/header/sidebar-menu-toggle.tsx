/*
 * Draws the button that opens and closes the list of agents, for a screen's header and for the
 * place beside the window's own buttons. The header's one first settles whether it shows nothing,
 * a button or an empty slot; both places then share one inner button. That button takes its label
 * and expanded state from the panel store, and a press goes to `toggleAgentList` with the current
 * path and layout.
 */
import { usePathname } from "expo-router";
import type { ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { selectIsAgentListOpen } from "@/panels/panel-state/panel-state";
import { toggleAgentList } from "@/panels/panel-state/toggle-agent-list";
import { useIsInFocusMode } from "@/panels/panel-state/use-is-in-focus-mode";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { iconButtonChromeGlyphSize } from "@/ui/controls/icon-button-chrome";
import { PanelLeft } from "@/ui/icons";
import { foregroundMuted, ThemedIcon, type IconColor } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useHasWindowChromeObstruction, useOwnsWindowChromeCorner } from "@/ui/window-regions/use-window-chrome";
import { headerIconSlotStyle, HeaderToggleButton, type HeaderToggleButtonProps } from "./header-toggle-button";
import { MobileMenuIcon } from "./mobile-menu-icon";

/**
 * Content and press are left out because the inner button sets both itself.
 */
interface ToggleProps extends Partial<Omit<HeaderToggleButtonProps, "children" | "onPress">> {
  style?: StyleProp<ViewStyle>;
}

/** Opens and closes the list of agents, from a screen's header. */
export function SidebarMenuToggle({ style, ...button }: ToggleProps) {
  const isCompact = useIsCompactFormFactor();
  const ownsCorner = useOwnsWindowChromeCorner("top-left");
  const isInFocusMode = useIsInFocusMode();
  // Focus mode makes this false even where something obstructs the corner, so a wide header in
  // that corner then draws its own button instead of the empty slot.
  const hasWindowToggle = useHasWindowChromeObstruction("top-left") && !isInFocusMode;
  // The sidebar stands between this header and the window's corner.
  if (!isCompact && !ownsCorner) return null;
  const place = [styles.leading, style];
  if (isCompact || !hasWindowToggle) return <SidebarMenuToggleButton {...button} isMobile={isCompact} style={place} />;
  // The window's own toggle lies here, above the header.
  return <View style={[headerIconSlotStyle.slot, place, styles.placeholder]} />;
}

/** The one that stands beside the buttons of macOS, whatever screen lies below. */
export function WindowSidebarMenuToggle({ style, ...button }: ToggleProps) {
  return <SidebarMenuToggleButton {...button} isMobile={false} extraMutedIdleIcon style={[styles.leading, style]} />;
}

interface ButtonProps extends ToggleProps {
  isMobile: boolean;
  extraMutedIdleIcon?: boolean;
}

const foregroundExtraMuted: IconColor = (colors) => colors.foregroundExtraMuted;

/**
 * The tooltip and ids stand before the spread, so a caller can replace them. The label, expanded
 * state and press stand after it, so they always match the store.
 */
function SidebarMenuToggleButton({ isMobile, extraMutedIdleIcon = false, ...button }: ButtonProps) {
  const { t } = useTranslation();
  const pathname = usePathname();
  // Focus mode counts only in the wide layout. There a list that the store holds as open still
  // reads as closed, and the button offers to open it.
  const isHidden = useIsInFocusMode() && !isMobile;
  const isOpen = usePanelStore((state) => selectIsAgentListOpen(state, isMobile)) && !isHidden;
  return (
    <HeaderToggleButton
      tooltipLabel={t("shell.menu.toggleSidebar")}
      tooltipHelpId="toggle-left-sidebar"
      tooltipSide="right"
      testID="menu-button"
      nativeID="menu-button"
      {...button}
      aria-label={t(isOpen ? "shell.menu.close" : "shell.menu.open")}
      aria-expanded={isOpen}
      onPress={() => toggleAgentList({ pathname, isCompact: isMobile })}
    >
      <ThemedIcon
        icon={isMobile ? MobileMenuIcon : ThinPanelLeft}
        size={iconButtonChromeGlyphSize("large")}
        color={extraMutedIdleIcon ? foregroundExtraMuted : foregroundMuted}
      />
    </HeaderToggleButton>
  );
}

/**
 * The stroke comes after the spread, so it holds whatever props the themed icon hands down.
 */
function ThinPanelLeft(icon: ComponentProps<typeof PanelLeft>) {
  return <PanelLeft {...icon} strokeWidth={1.5} />;
}

const styles = StyleSheet.create(({ spacing }) => ({
  /** So that the icon itself stands in line with what lies below. */
  leading: { marginLeft: { xs: 0, md: -spacing[2] } },
  placeholder: { pointerEvents: "none" },
}));
