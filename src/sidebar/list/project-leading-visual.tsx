import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { ChevronDown, ChevronRight } from "@/ui/icons";
import type { SidebarStatusBucket } from "../model/workspace-entry";
import { ProjectStatusIndicator } from "../rows/project-status-indicator";
import type { RowBackdrop } from "../rows/row-backdrop";

/** The same on every theme: it says what a press does, not how anything is. */
const CHEVRON_COLOR = "#9ca3af";

interface Props {
  iconDataUri: string | null | undefined;
  projectName: string;
  projectViewKey: string;
  bucket: SidebarStatusBucket | null;
  backdrop: RowBackdrop;
  collapsed: boolean;
  /** In the icon's place. */
  showsChevron: boolean;
  isRemoving: boolean;
}

/** A project's icon. What takes its place has the same room, so that the name beside it stays. */
export function ProjectLeadingVisual({ collapsed, showsChevron, isRemoving, ...project }: Props) {
  if (!showsChevron && !isRemoving) return <ProjectStatusIndicator {...project} />;
  const Chevron = collapsed ? ChevronRight : ChevronDown;
  return (
    <View testID={showsChevron ? undefined : "project-status-indicator-archiving"} style={styles.slot}>
      {showsChevron ? <Chevron size={14} color={CHEVRON_COLOR} /> : <LoadingSpinner size={8} />}
    </View>
  );
}

const styles = StyleSheet.create(({ iconSize }) => ({
  slot: { width: iconSize.md, height: 20, flexShrink: 0, alignItems: "center", justifyContent: "center" },
}));
