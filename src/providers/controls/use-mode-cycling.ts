import { useEffect, useEffectEvent, useId, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useComposerKeyboardScope } from "@/ui/keyboard/composer-keyboard-scope";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { useToast } from "@/ui/overlays/toast";
import { formatAgentModeLabel } from "../models/control-labels";
import { resolveNextAgentModeId } from "../models/planning-modes";
import type { ModeChoice } from "./agent-mode-control";

/**
 * The keyboard's way to the next mode, for the composer that the keys are for. Where no control shows the mode, a toast
 * says what it has become: nobody should let an agent do more without seeing it.
 */
export function useModeCycling(mode: ModeChoice | null, { isShown }: { isShown: boolean }): void {
  const { t } = useTranslation();
  const toast = useToast();
  const { isActiveComposer } = useComposerKeyboardScope();
  const id = useId();
  const asked = useRef<string>(undefined);
  useKeyboardActionHandler({
    handlerId: `mode-control:${id}`,
    actions: ["message-input.mode-cycle"],
    enabled: isActiveComposer && mode !== null && !mode.disabled && mode.modeOptions.length > 1,
    priority: 200,
    handle() {
      const next = mode ? resolveNextAgentModeId({ ...mode, selectedMode: mode.selectedModeId }) : undefined;
      if (next === undefined) return false;
      asked.current = next;
      mode?.onSelectMode(next);
      return true;
    },
  });

  const tell = useEffectEvent((modeId: string) => {
    const current = mode?.modeOptions.find((option) => option.id === modeId);
    if (current && !isShown) toast.show(`${t("agentControls.mode.title")}: ${formatAgentModeLabel(current)}`);
  });
  const selectedModeId = mode?.selectedModeId;
  useEffect(() => {
    if (selectedModeId && selectedModeId === asked.current) tell(selectedModeId);
    asked.current = undefined;
  }, [selectedModeId]);
}
