import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { projectIconPlaceholderLabelFromDisplayName } from "@/replica/projects/project-names";
import { deriveIdentityColorName, identityColor } from "@/ui/theme/identity-colors";
import { ProjectIconImage } from "./project-icon-image";

/** The corners of a project's icon, and of what stands in its place. */
export function projectIconRadius(size: number): number {
  return Math.round(size / 4);
}

interface Props {
  iconDataUri: string | null | undefined;
  projectName: string;
  /** One project has one colour, on every device. */
  projectViewKey: string;
  size: number;
}

/** A project's icon, or a tile in the project's own colour with the first letter of its name. */
export function ProjectIconView({ iconDataUri, projectName, projectViewKey, size }: Props) {
  const [initial = ""] = projectIconPlaceholderLabelFromDisplayName(projectName);
  const look = {
    width: size,
    height: size,
    borderRadius: projectIconRadius(size),
    backgroundColor: identityColor(deriveIdentityColorName(projectViewKey)),
  };
  const tile = (
    <View style={[styles.tile, look]}>
      <Text style={[styles.initial, { fontSize: Math.round(size * 0.6), lineHeight: size }]}>
        {initial.toLocaleUpperCase()}
      </Text>
    </View>
  );
  return iconDataUri ? <ProjectIconImage dataUri={iconDataUri} size={size} fallback={tile} /> : tile;
}

const styles = StyleSheet.create(({ fontWeight }) => ({
  tile: { flexShrink: 0, alignItems: "center", justifyContent: "center" },
  initial: { color: "#ffffff", fontWeight: fontWeight.semibold },
}));
