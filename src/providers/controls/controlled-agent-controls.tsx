/*
 * Lays out the controls for an agent's model, thinking, mode and features, either as a toolbar row
 * or inside the compact model sheet. The row reports its width through onLayout, useDensity turns
 * that width and the inventory of controls into a density, and the presentation made from it
 * reaches the controls through context and two props. The choices themselves belong to the caller:
 * they come in as props and go back through the callbacks among them. The state kept here is the
 * measured width, the density and whether the features sheet is open.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Keyboard, useWindowDimensions, View, type LayoutChangeEvent } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Settings2 } from "@/ui/icons";
import { DEFAULT_UI_BASE_FONT_SIZE } from "@/ui/settings/client-settings";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useStableValue } from "@/ui/use-stable-value";
import { AgentControlTrigger } from "./agent-control-trigger";
import { AgentModeControl, type ModeChoice } from "./agent-mode-control";
import { CombinedModelSelector, type CombinedModelSelectorProps } from "./combined-model-selector";
import { CompactModelSheet } from "./compact-model-sheet";
import {
  COMPOSER_TOOLBAR_GEOMETRY,
  resolveComposerControlDensity,
  resolveComposerControlPresentation,
  type ComposerControlDensity,
  type ComposerControlInventory,
} from "./control-density";
import { COMPOSER_TOOLBAR_GLYPH_SIZE, ComposerControlLayoutProvider } from "./control-layout";
import { ControlTooltip } from "./control-tooltip";
import { describeFeature, FeatureControl, type FeatureChoice } from "./feature-control";
import { describeThinking, ThinkingControl, type ThinkingChoice } from "./thinking-control";
import { useModeCycling } from "./use-mode-cycling";

/**
 * Leaves out what the layouts set for themselves. onClose is among these because closing the model
 * list is reported through onDropdownClose, as it is for the other controls.
 */
type ModelChoice = Omit<
  CombinedModelSelectorProps,
  "desktopPlacement" | "desktopMinWidth" | "renderTrigger" | "triggerFill" | "toolbar" | "onClose"
>;

export interface ControlledAgentControlsProps {
  model: ModelChoice;
  /** An agent that runs keeps its provider. */
  canSwitchProvider: boolean;
  /**
   * With no options, thinking takes no part in the width estimate.
   */
  thinking: ThinkingChoice;
  /** Null: the agent has no modes. */
  mode: ModeChoice | null;
  features: FeatureChoice;
  /**
   * Reaches the thinking and feature controls. The model and the mode carry their own flag inside
   * their props, so a caller that wants everything locked sets all three.
   */
  disabled: boolean;
  /** A list of the toolbar, or a whole sheet, has closed: the message field may have the focus again. */
  onDropdownClose?: () => void;
  /** Otherwise it goes by the window. */
  isCompactLayout?: boolean;
}

/** Says as much as there is room for. What is measured is the room, never what stands in it. */
function useDensity(isCompact: boolean, inventory: ComposerControlInventory) {
  // The caller builds a new inventory object on each render, even when nothing in it has changed.
  const controls = useStableValue(inventory);
  // Undefined until the first layout with a width above zero; until then the starting density
  // stands.
  const [width, setWidth] = useState<number>();
  // The starting value counts on the first render alone. A later change of isCompact does not
  // reset it; from then on the measured width decides.
  const [density, setDensity] = useState<ComposerControlDensity>(isCompact ? "tight" : "full");
  // The current density goes in because the limits depend on it. With model, thinking and mode, no
  // features and a font scale of 1, "full" is estimated at 380: a full row holds down to 368,
  // while a condensed one needs 392 to become full again.
  const fitting =
    width === undefined
      ? density
      : resolveComposerControlDensity({ availableWidth: width, currentDensity: density, controls });
  // Setting state while rendering makes React render again at once, before the children. It must
  // settle or it would loop, and it does: at a width of 367 "full" gives "condensed", and
  // "condensed" at 367 gives itself.
  if (fitting !== density) setDensity(fitting);
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    const { width: measured } = nativeEvent.layout;
    // Controls that are out of sight have no width, and should come back as they were.
    if (measured > 0) setWidth(measured);
  };
  return { density: fitting, onLayout };
}

/** What an agent runs with, and all that can be changed of it. */
export function ControlledAgentControls(props: ControlledAgentControlsProps) {
  const { thinking, mode, features: choice, isCompactLayout } = props;
  const isCompactWindow = useIsCompactFormFactor();
  // An explicit false counts too and keeps the toolbar in a compact window; only a missing value
  // falls back to the window.
  const isCompact = isCompactLayout ?? isCompactWindow;
  // Select features are estimated by the same text that their control shows, so choosing an option
  // with a longer label can change the density without any change of width. The font scale
  // multiplies two factors: a system scale of 1.5 with a base size twice the default gives 3.
  const { density, onLayout } = useDensity(isCompact, {
    hasModel: true,
    hasThinking: thinking.options.length > 0,
    hasMode: mode !== null,
    features: choice.features.map((feature) =>
      feature.type === "toggle" ? { type: "toggle" } : { type: "select", label: describeFeature(feature) },
    ),
    // The system's, and the person's own choice in the app.
    fontScale: (useWindowDimensions().fontScale * useThemeWhileActive().fontSize.base) / DEFAULT_UI_BASE_FONT_SIZE,
  });
  const presentation = resolveComposerControlPresentation(density);
  // Called in both layouts, since hooks may not be conditional; the flag tells it whether the
  // toolbar is the one in use.
  useModeCycling(mode, { isShown: !isCompact });
  return (
    <ComposerControlLayoutProvider value={{ glyphSize: COMPOSER_TOOLBAR_GLYPH_SIZE, presentation }}>
      <View onLayout={onLayout} style={styles.controls}>
        {isCompact ? (
          <SheetAgentControlsContent {...props} />
        ) : (
          <DesktopAgentControlsContent
            {...props}
            showCarets={presentation.showCarets}
            isAggregated={presentation.aggregateFeatures}
          />
        )}
      </View>
    </ComposerControlLayoutProvider>
  );
}

/**
 * Both flags come from the same presentation that the context carries, so the row and the controls
 * in it change form together.
 */
interface ToolbarProps extends ControlledAgentControlsProps {
  showCarets: boolean;
  /** The switches stand behind one button. */
  isAggregated: boolean;
}

function DesktopAgentControlsContent(props: ToolbarProps) {
  const { model, thinking, mode, features: choice, disabled, onDropdownClose, showCarets, isAggregated } = props;
  // The const assertion keeps surface as the literal "toolbar"; as a plain string it would not fit
  // the controls' props.
  const common = { surface: "toolbar", disabled, onClose: onDropdownClose } as const;
  return (
    <>
      <View style={styles.model}>
        <CombinedModelSelector
          {...model}
          onClose={onDropdownClose}
          desktopPlacement="top-start"
          desktopMinWidth={360}
          toolbar={{ glyphSize: COMPOSER_TOOLBAR_GLYPH_SIZE, showCaret: showCarets }}
        />
      </View>
      <ThinkingControl {...common} thinking={thinking} />
      {mode && <AgentModeControl {...mode} surface="toolbar" onClose={onDropdownClose} />}
      {isAggregated ? (
        <FeaturesButton {...choice} disabled={disabled} onDropdownClose={onDropdownClose} />
      ) : (
        choice.features.map((feature) => (
          <FeatureControl key={feature.id} {...common} feature={feature} onSetFeature={choice.onSetFeature} />
        ))
      )}
    </>
  );
}

type FeaturesButtonProps = FeatureChoice & Pick<ControlledAgentControlsProps, "disabled" | "onDropdownClose">;

function FeaturesButton({ features, onSetFeature, disabled, onDropdownClose }: FeaturesButtonProps) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  // Stands after the hooks, which must run in the same order on each render. The width estimate
  // likewise counts this button only when there are features.
  if (features.length === 0) return null;
  return (
    <>
      <ControlTooltip hint={t("agentControls.features.title")}>
        <AgentControlTrigger
          icon={Settings2}
          label={t("agentControls.features.title")}
          accessibilityLabel={t("agentControls.features.open")}
          testID="agent-controls-features"
          showToolbarLabel={false}
          open={isOpen}
          disabled={disabled}
          onPress={() => {
            Keyboard.dismiss();
            setOpen(true);
          }}
        />
      </ControlTooltip>
      <AdaptiveModalSheet
        header={{ title: t("agentControls.features.title") }}
        visible={isOpen}
        onClose={() => {
          setOpen(false);
          onDropdownClose?.();
        }}
        testID="agent-features-sheet"
        contentStyle={styles.sheet}
      >
        {features.map((feature) => (
          <FeatureControl
            key={feature.id}
            surface="sheet"
            feature={feature}
            disabled={disabled}
            onSetFeature={onSetFeature}
          />
        ))}
      </AdaptiveModalSheet>
    </>
  );
}

/**
 * Puts the other controls as rows inside the model sheet. They are given no onClose of their own:
 * the sheet reports closing for all of them.
 */
function SheetAgentControlsContent(props: ControlledAgentControlsProps) {
  const { model, canSwitchProvider, thinking, mode, features: choice, disabled, onDropdownClose } = props;
  // Without this an agent with nothing but a model would get an empty, spaced container in its
  // sheet.
  const hasRows = thinking.options.length > 0 || mode !== null || choice.features.length > 0;
  return (
    <CompactModelSheet
      {...model}
      canSwitchProvider={canSwitchProvider}
      thinkingLabel={describeThinking(thinking)}
      onClose={onDropdownClose}
    >
      {hasRows && (
        <View testID="agent-controls-combined-sheet-controls" style={styles.rows}>
          <ThinkingControl surface="sheet" thinking={thinking} disabled={disabled} />
          {mode && <AgentModeControl {...mode} surface="sheet" />}
          {choice.features.map((feature) => (
            <FeatureControl
              key={feature.id}
              surface="sheet"
              feature={feature}
              disabled={disabled}
              onSetFeature={choice.onSetFeature}
            />
          ))}
        </View>
      )}
    </CompactModelSheet>
  );
}

/**
 * The zero minWidth on the row lets it become narrower than its contents, so that onLayout reports
 * the room there is and not what the controls would like. The gap is the same constant that the
 * width estimate adds between controls; the two must stay equal. The model may shrink, which takes
 * up some of the error of a rough estimate.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  controls: {
    flex: 1,
    minWidth: 0,
    flexDirection: "row",
    alignItems: "center",
    gap: COMPOSER_TOOLBAR_GEOMETRY.controlGap,
  },
  model: { flexShrink: 1, minWidth: 0 },
  rows: { gap: spacing[1] },
  sheet: { gap: spacing[1], padding: spacing[3] },
}));
