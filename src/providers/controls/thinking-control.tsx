/*
 * Draws the picker for a model's thinking options, in the toolbar or in a sheet. The text that
 * describeThinking returns is both the value on the control and the test for drawing it at all:
 * with no options it is null and the component renders nothing. The choice itself is held by the
 * caller, who hands in the selected id and gets the new one through onSelect.
 */
import { useTranslation } from "react-i18next";
import type { AgentSelectOption } from "@/protocol/provider-records";
import { ThinkingIcon } from "../models/control-icons";
import { formatThinkingOptionLabel } from "../models/control-labels";
import { getAgentControlHintKey } from "../models/model-selection";
import { ChoiceControl, MANY_OPTIONS } from "./choice-control";
import { useComposerControlLayout } from "./control-layout";

export interface ThinkingChoice {
  options: readonly AgentSelectOption[];
  /** An option that is not listed counts as the first. */
  selectedId: string | null;
  onSelect: (optionId: string) => void;
}

/** Null for a model without thinking options. */
export function describeThinking({ options, selectedId }: ThinkingChoice): string | null {
  // With options low and high, a selected id of "max" or null gives low. For an empty list
  // options[0] is undefined, which becomes null below.
  const option = options.find(({ id }) => id === selectedId) ?? options[0];
  return option ? formatThinkingOptionLabel(option) : null;
}

interface Props {
  thinking: ThinkingChoice;
  surface: "toolbar" | "sheet";
  disabled: boolean;
  onClose?: () => void;
}

export function ThinkingControl({ thinking, surface, disabled, onClose }: Props) {
  const { t } = useTranslation();
  const { presentation } = useComposerControlLayout();
  const value = describeThinking(thinking);
  // Must stay below the hooks: React needs them to run in the same order in each render, also when
  // the options come or go.
  if (value === null) return null;
  const { options, selectedId, onSelect } = thinking;
  return (
    <ChoiceControl
      surface={surface}
      icon={ThinkingIcon}
      label={t("agentControls.thinking.title")}
      value={value}
      hint={t(getAgentControlHintKey("thinking"))}
      accessibilityLabel={t("agentControls.thinking.selectWithValue", { value })}
      testID={surface === "sheet" ? "agent-controls-thinking" : "agent-thinking-selector"}
      showToolbarLabel={presentation.showThinkingLabel}
      showCaret={presentation.showCarets}
      options={options.map((option) => ({
        id: option.id,
        label: formatThinkingOptionLabel(option),
        icon: ThinkingIcon,
      }))}
      selectedId={selectedId ?? ""}
      onSelect={onSelect}
      searchable={surface === "toolbar" && options.length >= MANY_OPTIONS}
      disabled={disabled}
      onClose={onClose}
    />
  );
}
