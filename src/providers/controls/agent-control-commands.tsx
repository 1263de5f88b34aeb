import { useComposerKeyboardScope } from "@/ui/keyboard/composer-keyboard-scope";
import { useAgentControlCommandCenterActions } from "./use-agent-control-command-center-actions";

type Options = Parameters<typeof useAgentControlCommandCenterActions>[0];

/** Has the command center offer what the composer in the focused pane can change. */
export function AgentControlCommands({ enabled, ...options }: Options): null {
  const { isActiveComposer } = useComposerKeyboardScope();
  useAgentControlCommandCenterActions({ ...options, enabled: enabled && isActiveComposer });
  return null;
}
