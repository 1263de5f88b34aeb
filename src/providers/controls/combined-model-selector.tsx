/*
 * Opens a browser of providers and models from a trigger. The Combobox serves as a shell here: it
 * gets no options and no value, while the ModelBrowser inside it lists the models and reports the
 * choice. Both are fed by one state from useModelBrowser, so the header of the shell and the list
 * below it belong together. Opening and closing go through changeOpen, which moves the flag, the
 * browser's state and the caller's callbacks along in a fixed order.
 */
import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Combobox } from "@/ui/combobox/combobox";
import type { ComboboxOption } from "@/ui/combobox/combobox-options";
import type { ComboboxProps } from "@/ui/combobox/combobox-props";
import { ComboboxTrigger } from "@/ui/combobox/combobox-trigger";
import { rowHighlightStyle } from "@/ui/row/row-highlight";
import { ICON_SIZE } from "@/ui/theme/scales";
import { getAgentControlHintKey } from "../models/model-selection";
import type { ProviderSelectorProvider } from "../models/provider-rows";
import type { AgentProfilePicker } from "../profiles/use-agent-profile-picker";
import { AfterFirstFrame } from "./after-first-frame";
import { ControlTooltip } from "./control-tooltip";
import type { ModelBrowserActions } from "./model-browser/browser-actions";
import { ModelBrowser } from "./model-browser/model-browser";
import { ModelProviderGlyph } from "./model-browser/model-provider-glyph";
import { useModelBrowser } from "./model-browser/use-model-browser";
import { TOOLBAR_CONTROL_REACH, toolbarControlStyle } from "./toolbar-control-style";

/** What a trigger of the caller's own is drawn from. */
export interface ModelTriggerState {
  /**
   * Three of these values come from the selector itself; pressed comes from the Pressable around
   * the caller's trigger.
   */
  selectedModelLabel: string;
  disabled: boolean;
  isOpen: boolean;
  pressed: boolean;
}

/**
 * Whatever the component doesn't take out by name ends up in its rest object, which goes both to
 * useModelBrowser and to ModelBrowser. A prop added here reaches both unless it is taken out too.
 */
export interface CombinedModelSelectorProps
  extends ModelBrowserActions, Pick<ComboboxProps, "desktopPlacement" | "desktopMinWidth"> {
  providers: readonly ProviderSelectorProvider[];
  /** Empty: none. */
  selectedProvider: string;
  selectedModel: string;
  isLoading: boolean;
  /** For a model that no list names. */
  modelName?: string;
  profiles?: AgentProfilePicker | null;
  /** Whose icons are shown. */
  serverId?: string | null;
  renderTrigger?: (state: ModelTriggerState) => ReactNode;
  /** A trigger of the caller's own is as wide as what it stands in. */
  triggerFill?: boolean;
  /** The looks of a control in a toolbar. */
  toolbar?: { glyphSize: number; showCaret: boolean };
  disabled?: boolean;
  onOpen?: () => void;
  onClose?: () => void;
}

/**
 * Fillers for props of the Combobox that have no part in this use. Out here they remain the same
 * references between renders.
 */
const noOptions: ComboboxOption[] = [];
const ignore = () => {};

/** Chooses a provider and its model in one step. */
export function CombinedModelSelector({
  renderTrigger,
  triggerFill = false,
  toolbar,
  disabled = false,
  onOpen,
  onClose,
  desktopPlacement,
  desktopMinWidth,
  ...browser
}: CombinedModelSelectorProps) {
  const { t } = useTranslation();
  const anchor = useRef<HostInstance>(null);
  const [isOpen, setOpen] = useState(false);
  const state = useModelBrowser(browser);
  const { selectedModelLabel, selectedProvider, serverId } = state;

  // The browser's state is prepared before onOpen runs and reset before onClose runs, so the
  // callbacks of the caller come last in both directions.
  const changeOpen = (next: boolean) => {
    setOpen(next);
    if (next) {
      state.prepareToOpen();
      onOpen?.();
    } else {
      state.reset();
      onClose?.();
    }
  };
  const close = () => changeOpen(false);
  // Taken out again because the browser gets them wrapped, each with the closing of this list
  // added.
  const { onSelect, onApplyProfile, onEditProfiles, onCreateProfile, onEditProfile } = browser;

  // Shared by the built-in trigger and the caller's own, so that the anchor, the spoken label, the
  // test id and the press are the same whichever is drawn.
  const trigger = {
    ref: anchor,
    accessibilityLabel: t("modelSelector.selectedModel", { model: selectedModelLabel }),
    "aria-expanded": isOpen,
    testID: "combined-model-selector",
    disabled,
    onPress: () => changeOpen(!isOpen),
  };
  // A null chevron removes the caret, and undefined leaves it to ComboboxTrigger. So showCaret
  // false gives null, while showCaret true or no toolbar at all gives undefined. The glyph is left
  // out for a blank provider, as there is nothing to look up.
  const button = (
    <ComboboxTrigger
      {...trigger}
      chevron={toolbar?.showCaret === false ? null : undefined}
      hitSlop={TOOLBAR_CONTROL_REACH}
      style={({ pressed }) => toolbarControlStyle({ pressed, open: isOpen, disabled })}
    >
      {selectedProvider.trim() !== "" && (
        <View style={styles.glyph}>
          <ModelProviderGlyph
            provider={selectedProvider}
            serverId={serverId}
            size={toolbar?.glyphSize ?? ICON_SIZE.md}
          />
        </View>
      )}
      <Text numberOfLines={1} style={styles.label}>
        {selectedModelLabel}
      </Text>
    </ComboboxTrigger>
  );
  // The caller's trigger goes before the toolbar look, and that before the bare button; the
  // tooltip belongs to the toolbar look alone. A filling trigger is dimmed when disabled but gets
  // no row highlight. The Combobox doesn't scroll its children in either layout, which leaves
  // scrolling to the browser within.
  return (
    <>
      {renderTrigger ? (
        <Pressable
          {...trigger}
          role="button"
          style={({ pressed }) =>
            triggerFill
              ? [styles.fill, disabled && styles.disabled]
              : [styles.plain, rowHighlightStyle({ pressed, active: isOpen, disabled }, { hovers: true })]
          }
        >
          {({ pressed }) => renderTrigger({ selectedModelLabel, disabled, isOpen, pressed })}
        </Pressable>
      ) : toolbar ? (
        <ControlTooltip hint={t(getAgentControlHintKey("model"))}>{button}</ControlTooltip>
      ) : (
        button
      )}
      <Combobox
        options={noOptions}
        value=""
        onSelect={ignore}
        open={isOpen}
        onOpenChange={changeOpen}
        anchorRef={anchor}
        header={state.header}
        desktopPlacement={desktopPlacement}
        desktopMinWidth={desktopMinWidth}
        desktopLockWidth
        desktopFixedHeight={state.desktopFixedHeight}
        desktopChildrenScrollEnabled={false}
        mobileChildrenScrollEnabled={false}
      >
        <AfterFirstFrame>
          <ModelBrowser
            {...browser}
            state={state}
            onSelect={(provider, modelId) => {
              // The choice is reported first, so it has been passed on by the time onClose runs.
              // The profile actions below do it the other way round.
              onSelect(provider, modelId);
              close();
            }}
            onApplyProfile={(profileId) => {
              // The same order as for a model: apply, then close.
              onApplyProfile?.(profileId);
              close();
            }}
            // What opens next must not meet this one while it closes.
            onEditProfiles={onEditProfiles && andFirst(close, onEditProfiles)}
            onCreateProfile={onCreateProfile && andFirst(close, onCreateProfile)}
            onEditProfile={onEditProfile && andFirst(close, onEditProfile)}
          />
        </AfterFirstFrame>
      </Combobox>
    </>
  );
}

/**
 * Joins two calls into one function and hands its arguments to the second: andFirst(close,
 * edit)("x") runs close() and then edit("x"). Neither is awaited, and if the first throws, the
 * second doesn't run. Callers write the action and && before it, so an action that wasn't given
 * stays undefined instead of becoming a function that does nothing but close.
 */
export function andFirst<Args extends unknown[]>(first: () => void, then: (...args: Args) => void) {
  return (...args: Args): void => {
    first();
    then(...args);
  };
}

/**
 * In a tight toolbar the label gives way and is cut to one line, while the glyph keeps its size.
 */
const styles = StyleSheet.create(({ borderRadius, colors, opacity, text }) => ({
  glyph: { flexShrink: 0 },
  label: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
  plain: { borderRadius: borderRadius.lg },
  // Round like the field in it, for the ring of the focus.
  fill: { alignSelf: "stretch", borderRadius: borderRadius.lg },
  disabled: { opacity: opacity[50] },
}));
