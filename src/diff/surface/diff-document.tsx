import { useState } from "react";
import { RenderProfile } from "@/rich-text/render-profile";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";
import { useStableEvent } from "@/ui/use-stable-event";
import { useStableValue } from "@/ui/use-stable-value";
import { createDiffPalette } from "../painting/diff-palette";
import type { DiffCollapseState } from "./diff-document-mode";
import { DiffPlace } from "./diff-place";
import { DiffSurface } from "./diff-surface";
import type { DiffSurfaceProps } from "./diff-surface-props";

interface DiffDocumentProps extends Pick<
  DiffSurfaceProps,
  "files" | "displayPreferences" | "mode" | "contentInsetBottom"
> {
  /** Which files are folded. The files of a commit never are. */
  collapseState?: DiffCollapseState | undefined;
  /** For who may show nothing for a while, and then wants the reader to be where they were. */
  keptPlace?: DiffPlace;
}

/** All changes of a diff, one file below the other. It fills its parent. */
export function DiffDocument(props: DiffDocumentProps) {
  return (
    <RenderProfile id="DiffDocument">
      <ThemedDiffDocument {...props} />
    </RenderProfile>
  );
}

function ThemedDiffDocument({ collapseState, keptPlace, mode, ...surface }: DiffDocumentProps) {
  const [ownPlace] = useState(() => new DiffPlace());
  // The same record while no colour of a diff has changed: all that is painted hangs on it.
  const palette = useStableValue(createDiffPalette(useThemeWhileActive()));
  const [selectedPath, setSelectedPath] = useState<string | null>(null);
  const collapsed = useStableValue((mode.kind === "working" && collapseState?.paths) || []);
  const toggleFile = useStableEvent((path: string) => {
    if (mode.kind !== "working") return;
    const isCollapsed = collapsed.includes(path);
    collapseState?.onChange(isCollapsed ? collapsed.filter((each) => each !== path) : [...collapsed, path]);
  });
  return (
    <DiffSurface
      {...surface}
      mode={mode}
      keptPlace={keptPlace ?? ownPlace}
      palette={palette}
      collapsedFilePaths={new Set(collapsed)}
      onToggleFile={toggleFile}
      selectedPath={selectedPath}
      onSelectPath={setSelectedPath}
    />
  );
}
