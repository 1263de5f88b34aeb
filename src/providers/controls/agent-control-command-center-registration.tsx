import { useComposerKeyboardScope } from "@/ui/keyboard/composer-keyboard-scope";
import {
  useAgentControlCommandCenterActions,
  type AgentControlCommandOptions,
} from "./use-agent-control-command-center-actions";

/** Has the command center offer what the composer in the focused pane can change. */
export function AgentControlCommandCenterRegistration({ enabled, ...options }: AgentControlCommandOptions): null {
  const { isActiveComposer } = useComposerKeyboardScope();
  useAgentControlCommandCenterActions({ ...options, enabled: enabled && isActiveComposer });
  return null;
}
