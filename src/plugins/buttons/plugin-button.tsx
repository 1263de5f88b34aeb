/*
 * Draws one plugin button, as a pill above a composer or as a control in a header.
 * PluginButtonHost puts an error boundary and the button's environment around ButtonControl, which
 * gives an action a plain trigger and any other behavior a dropdown. Whether the dropdown is open
 * and whether an action is pending are read from the entry, not from component state, so a change
 * of `open` goes to pluginButtonStore and comes back with a new entry. The least width and the
 * size of the surface are exported, for the header's layout to reckon with the same numbers.
 */
import { Text, View, type PressableProps } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { COMPOSER_PILL_HIT_SLOP } from "@/ui/composer-track/pill-clearance";
import { composerPillStyles } from "@/ui/composer-track/pill-styles";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { HEADER_CONTROL_HEIGHT } from "@/ui/controls/control-geometry";
import { iconButtonChromeStyle } from "@/ui/controls/icon-button-chrome";
import { ChevronDown, CircleAlert } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "@/ui/menu/dropdown-menu";
import { useToast } from "@/ui/overlays/toast";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { SurfaceErrorBoundary } from "../boundaries/surface-error-boundary";
import type { PluginButtonEntry } from "../records/buttons";
import { ButtonSurfaceBody, buttonPages, pressButton } from "./button-body";
import { ButtonEnvironment, type ButtonView } from "./button-environment";
import { ButtonIcon, buttonIconStyles } from "./button-icon";
import { pluginButtonStore } from "./plugin-button-store";

/** One button of a plugin's, above a composer or in a workspace's header. */
export function PluginButtonHost({ entry }: { entry: PluginButtonEntry }) {
  const toast = useToast();
  const compact = useIsCompactFormFactor();
  const view = { entry, toast };
  const { title, icon } = entry.button;
  // The boundary lies around the environment and the control, so an icon that throws costs this
  // button alone: BrokenButton takes its place and its neighbours stay.
  return (
    <SurfaceErrorBoundary
      installation={entry.installation}
      Surface={icon}
      renderError={(message) => <BrokenButton title={title} error={message} compact={compact} />}
    >
      <ButtonEnvironment view={view}>
        <ButtonControl view={view} compact={compact} />
      </ButtonEnvironment>
    </SurfaceErrorBoundary>
  );
}

/** What a button keeps in a header that has little room: its icon, and the sign that it opens something. */
export function leastHeaderButtonWidth({ behavior }: PluginButtonEntry["button"]): number {
  // An action needs 34. Other kinds get 16 more for the chevron, which is 12 wide, and the space
  // beside it. ButtonControl sets this as `minWidth` and PluginHeaderButtons adds it up, so both
  // must go on using this function.
  return behavior.kind === "action" ? 34 : 50;
}

interface PressState {
  /**
   * Just this one is required. BrokenButton passes nothing else, and a trigger that opens no menu
   * need not tell of `open`.
   */
  pressed: boolean;
  hovered?: boolean;
  open?: boolean;
}

function headerButtonStyle(compact: boolean, state: PressState, disabled: boolean) {
  // A compact header shows the icon alone, in the look of the app's own icon buttons, so the
  // border and the widths of `styles.header` do not apply.
  if (compact) return iconButtonChromeStyle({ size: "large", state, disabled });
  const isLit = state.hovered || state.pressed || state.open;
  return [styles.header, isLit && styles.lit, disabled && styles.disabled];
}

function pillStyle({ hovered, pressed, open }: PressState, disabled: boolean) {
  const isLit = hovered || pressed || open;
  return [composerPillStyles.body, styles.narrow, isLit && composerPillStyles.bodyActive, disabled && styles.disabled];
}

function ButtonControl({ view, compact }: { view: ButtonView; compact: boolean }) {
  const { entry } = view;
  const { button, pending, open, key, placement } = entry;
  const { title, label, icon, behavior } = button;
  const isPill = placement === "composer";
  // A pending action counts as disabled, so a second press can't start it again while the first is
  // under way.
  const disabled = Boolean(button.disabled) || pending;
  const opens = behavior.kind !== "action";
  // With the title "Sort" and no label, a pill reads "Sort", while a wide header shows just the
  // icon. An empty label falls back to the title in a pill too, hence `||`. A compact header shows
  // no text even when there is a label.
  const text = isPill ? label || title : compact ? undefined : label;
  // Shared by both kinds of trigger. The name is always the title, so a button whose text is cut,
  // replaced by its label or left out can still be told apart by a screen reader.
  const control = {
    accessibilityRole: "button",
    accessibilityLabel: title,
    "aria-busy": pending,
    hitSlop: isPill ? COMPOSER_PILL_HIT_SLOP : 6,
  } satisfies PressableProps;
  // A function, since the trigger calls it with its present state. The least width is left out for
  // a compact header, whose buttons have a size of their own.
  const style = (state: PressState) =>
    isPill
      ? pillStyle(state, disabled)
      : [headerButtonStyle(compact, state, disabled), !compact && { minWidth: leastHeaderButtonWidth(button) }];
  const content = (
    <>
      {pending ? (
        <View style={buttonIconStyles.box}>
          <LoadingSpinner size={14} />
        </View>
      ) : (
        <ButtonIcon entry={entry} icon={icon} />
      )}
      {text && (
        <Text numberOfLines={1} style={styles.label}>
          {text}
        </Text>
      )}
      {opens && !isPill && !compact && (
        <View testID="plugin-button-chevron">
          <ThemedIcon icon={ChevronDown} size={12} color={foregroundMuted} />
        </View>
      )}
    </>
  );

  // An action has no menu that must hand the focus back, so its trigger may be truly disabled. The
  // empty path means the button itself, not an item within its menu.
  if (!opens) {
    return (
      <Tooltip>
        <TooltipTrigger {...control} disabled={disabled} style={style} onPress={() => pressButton(view, [])}>
          {content}
        </TooltipTrigger>
        <TooltipContent side={isPill ? "top" : "bottom"}>{title}</TooltipContent>
      </Tooltip>
    );
  }
  return (
    <DropdownMenu
      compactMode="sheet"
      open={open}
      onOpenChange={(isOpen) => {
        // Closing always goes through, since choosing an item can make the button pending while
        // its menu is still open. Opening is dropped while disabled: the trigger below has just
        // `aria-disabled`, which blocks no press, so this check is what holds it shut.
        if (!isOpen || !disabled) pluginButtonStore.setOpen(key, isOpen);
      }}
    >
      <Tooltip>
        <TooltipTrigger asChild triggerRefProp="triggerRef">
          {/* Truly disabled it could not take the keyboard back from its menu, and the next button would have it. */}
          <DropdownMenuTrigger {...control} aria-disabled={disabled} style={style}>
            {content}
          </DropdownMenuTrigger>
        </TooltipTrigger>
        <TooltipContent side={isPill ? "top" : "bottom"}>{title}</TooltipContent>
      </Tooltip>
      <DropdownMenuContent
        sheetTitle={title}
        side={isPill ? "top" : "bottom"}
        align={isPill ? "start" : "end"}
        offset={isPill ? 12 : 4}
        {...surfaceSize}
        pages={buttonPages(view, behavior)}
      >
        <ButtonSurfaceBody view={view} behavior={behavior} path={[]} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * Spread into this dropdown and into the header's menu of further buttons, so that what a plugin
 * shows gets the same limits in either place.
 */
export const surfaceSize = { minWidth: 280, maxWidth: 420, maxHeight: 440, scrollable: true };

/** Stands for a button that can't be drawn, and says why. */
function BrokenButton({ title, error, compact }: { title: string; error: string; compact: boolean }) {
  // Keeps the button's title as its name and puts the error into the tooltip. It has no press
  // handler, and the fixed `pressed: false` means that it is never lit.
  return (
    <Tooltip>
      <TooltipTrigger
        accessibilityRole="button"
        accessibilityLabel={title}
        disabled
        style={headerButtonStyle(compact, { pressed: false }, true)}
      >
        <ThemedIcon icon={CircleAlert} size={16} color={({ statusDanger }) => statusDanger} />
      </TooltipTrigger>
      <TooltipContent>{error}</TooltipContent>
    </Tooltip>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, opacity, spacing, text }) => ({
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1],
    flexShrink: 1,
    maxWidth: 160,
    height: { xs: 32, md: HEADER_CONTROL_HEIGHT },
    paddingHorizontal: spacing[2],
    borderWidth: borderWidth[1],
    borderColor: colors.borderAccent,
    borderRadius: borderRadius.md,
  },
  narrow: { flexShrink: 1, maxWidth: 160 },
  lit: { backgroundColor: colors.interactionHighlight },
  disabled: { opacity: opacity[50] },
  label: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
}));
