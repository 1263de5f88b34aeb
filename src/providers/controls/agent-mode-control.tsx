/*
 * Shows an agent's mode as a ChoiceControl and offers the other modes in its list. It keeps no
 * state: the current mode comes in as an id, a choice goes out through onSelectMode, and the label
 * changes when the caller passes the new id back. The composer's layout decides whether label and
 * caret appear in a toolbar.
 */
import { useTranslation } from "react-i18next";
import type { AgentModeDefinition } from "@/protocol/provider-records";
import { useComposerKeyboardScope } from "@/ui/keyboard/composer-keyboard-scope";
import { ShortcutHint } from "@/ui/keyboard/shortcut-hint";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import type { ProviderDefinition } from "../definitions/provider-definitions";
import { getAgentModeIcon, getAgentModeOptionIcon } from "../models/control-icons";
import { formatAgentModeLabel } from "../models/control-labels";
import { getAgentControlHintKey } from "../models/model-selection";
import { ChoiceControl } from "./choice-control";
import { useComposerControlLayout } from "./control-layout";

/** How freely an agent may work, and what else it could be. */
export interface ModeChoice {
  provider: string;
  /** Only for the modes' icons. */
  providerDefinitions: readonly ProviderDefinition[];
  modeOptions: readonly AgentModeDefinition[];
  /** A mode that is not listed counts as the first. */
  selectedModeId: string | null | undefined;
  onSelectMode: (modeId: string) => void;
  disabled: boolean;
}

/**
 * The surface is chosen by the caller and handed on to ChoiceControl, which leaves out the tooltip
 * in a sheet.
 */
interface Props extends ModeChoice {
  surface: "toolbar" | "sheet";
  onClose?: () => void;
}

export function AgentModeControl({
  provider,
  providerDefinitions,
  modeOptions,
  selectedModeId,
  onSelectMode,
  disabled,
  surface,
  onClose,
}: Props) {
  const { t } = useTranslation();
  const { presentation } = useComposerControlLayout();
  const { isActiveComposer } = useComposerKeyboardScope();
  // Read for each composer, since a hook can't be conditional, but passed to the hint just for the
  // active one; the others show the hint without keys.
  const cycleKeys = useShortcutKeys("cycle-agent-mode");
  // With modes "a" and "b" and a selected id "c", "a" is shown and marked as current. This affects
  // the display alone: onSelectMode is not called for it.
  const selected = modeOptions.find((mode) => mode.id === selectedModeId) ?? modeOptions[0];
  // Reached without a mode only if the list is empty. It stands after the hooks, whose order must
  // not change between renders.
  if (!selected) return null;
  const value = formatAgentModeLabel(selected);
  const hint = t(getAgentControlHintKey("mode"));
  return (
    <ChoiceControl
      surface={surface}
      icon={getAgentModeIcon(provider, selected.id, providerDefinitions)}
      label={t("agentControls.mode.title")}
      value={value}
      hint={<ShortcutHint label={hint} chord={isActiveComposer ? cycleKeys : null} />}
      accessibilityLabel={t("agentControls.mode.selectWithValue", { value })}
      testID="mode-control"
      showToolbarLabel={presentation.showModeLabel}
      showCaret={presentation.showCarets}
      options={modeOptions.map((mode) => ({
        id: mode.id,
        label: formatAgentModeLabel(mode),
        description: mode.description,
        icon: getAgentModeOptionIcon(provider, mode.id, providerDefinitions),
      }))}
      selectedId={selected.id}
      onSelect={onSelectMode}
      searchable
      searchPlaceholder={t("agentControls.mode.searchPlaceholder")}
      desktopMinWidth={260}
      disabled={disabled}
      onClose={onClose}
    />
  );
}
