import { useStableEvent } from "@/ui/use-stable-event";
import { useStableValue } from "@/ui/use-stable-value";
import type { DiffSurfaceProps } from "./diff-surface-props";

/** Without what only concerns the lines, and the same record for as long as nothing changes: each file's header has it. */
export function useHeaderProps({ mode, onToggleFile, onSelectPath }: DiffSurfaceProps) {
  const working = mode.kind === "working" ? mode : null;
  const { kind: _, reviewActions: __, focusPath: ___, focusRequestId: ____, onFilePress, ...actions } = working ?? {};
  const activate = useStableEvent((path: string) => {
    onFilePress?.(path);
    onToggleFile(path);
  });
  return useStableValue({ ...actions, interactive: working !== null, onActivate: activate, onSelect: onSelectPath });
}
