/*
 * Shows one provider feature as a control, on the toolbar or in a sheet. A select is a list of
 * choices in both places; a toggle is a button on the toolbar and a choice between on and off in a
 * sheet. Either way the new value goes out through onSetFeature, and the control keeps no copy of
 * it.
 */
import { useTranslation } from "react-i18next";
import type { AgentFeature } from "@/protocol/agent-records";
import { getAgentFeatureIcon } from "../models/control-icons";
import { getFeatureIconColor, getFeatureTooltip } from "../models/feature-look";
import { AgentControlTrigger } from "./agent-control-trigger";
import { ChoiceControl, MANY_OPTIONS } from "./choice-control";
import { ControlTooltip } from "./control-tooltip";

export interface FeatureChoice {
  features: readonly AgentFeature[];
  /**
   * A toggle sends a boolean, a select the id of the chosen option.
   */
  onSetFeature: (featureId: string, value: boolean | string) => void;
}

/** What a switch or choice of the provider says of itself: the chosen option, or its name. */
export function describeFeature(feature: AgentFeature): string {
  // False for a toggle and undefined for a value that is not among the options; both fall back to
  // the feature's own label.
  const option = feature.type === "select" && feature.options.find(({ id }) => id === feature.value);
  return option ? option.label : feature.label;
}

interface Props extends Pick<FeatureChoice, "onSetFeature"> {
  feature: AgentFeature;
  surface: "toolbar" | "sheet";
  disabled: boolean;
  /** Something was chosen, or not. */
  onClose?: () => void;
}

export function FeatureControl({ feature, surface, disabled, onSetFeature, onClose }: Props) {
  const { t } = useTranslation();
  const { id, label } = feature;
  const name = getFeatureTooltip(feature);
  const common = {
    surface,
    icon: getAgentFeatureIcon(feature.icon),
    label,
    accessibilityLabel: name,
    testID: `agent-feature-${id}`,
    disabled,
  };
  if (feature.type === "select")
    return (
      <ChoiceControl
        {...common}
        hint={name}
        value={describeFeature(feature)}
        options={feature.options}
        selectedId={feature.value ?? ""}
        onSelect={(optionId) => onSetFeature(id, optionId)}
        searchable={surface === "toolbar" || feature.options.length >= MANY_OPTIONS}
        onClose={onClose}
      />
    );

  // Past the return for selects, TypeScript knows the feature as a toggle and the value as a
  // boolean.
  const { value } = feature;
  const iconColor = getFeatureIconColor(id, value);
  // The keys serve as option ids too. With the value true, "true" is selected; choosing "false" is
  // compared with "true" and sends the boolean false.
  const texts = { true: t("agentControls.features.on"), false: t("agentControls.features.off") };
  if (surface === "sheet")
    return (
      <ChoiceControl
        {...common}
        iconColor={iconColor}
        hint={name}
        value={texts[`${value}`]}
        options={Object.entries(texts).map(([optionId, text]) => ({ id: optionId, label: text }))}
        selectedId={`${value}`}
        onSelect={(optionId) => onSetFeature(id, optionId === "true")}
      />
    );
  return (
    <ControlTooltip hint={name}>
      <AgentControlTrigger
        {...common}
        iconColor={iconColor}
        showToolbarLabel={false}
        aria-expanded={undefined}
        aria-pressed={value}
        onPress={() => {
          // Nothing opens here that could close later, so onClose follows the press directly.
          onSetFeature(id, !value);
          onClose?.();
        }}
      />
    </ControlTooltip>
  );
}
