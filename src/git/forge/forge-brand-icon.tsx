import type { ComponentType } from "react";
import type { ForgeId } from "@/protocol/forge";
import { CodebergIcon, ForgejoIcon, GiteaIcon, GitHubIcon, GitLabIcon } from "@/ui/brand-icons";
import { GitPullRequest } from "@/ui/icons";
import { ThemedIcon, type IconColor } from "@/ui/themed-icon";

interface Mark {
  icon: ComponentType<{ size: number; color: string }>;
  /** Null: the mark takes the colour of what stands around it. */
  brandColor: string | null;
}

const marks = new Map<string, Mark>(
  Object.entries({
    github: { icon: GitHubIcon, brandColor: null },
    gitlab: { icon: GitLabIcon, brandColor: "#FC6D26" },
    gitea: { icon: GiteaIcon, brandColor: "#609926" },
    forgejo: { icon: ForgejoIcon, brandColor: "#FB923C" },
    codeberg: { icon: CodebergIcon, brandColor: "#2185D0" },
  } satisfies Record<ForgeId, Mark>),
);

/** The sign of a pull request for all that is no forge. */
export function getForgeIconComponent(iconKind: string): Mark["icon"] {
  return marks.get(iconKind)?.icon ?? GitPullRequest;
}

/** Null for a forge without a colour of its own. */
export function getForgeBrandColorMapping(iconKind: string): IconColor | null {
  const color = marks.get(iconKind)?.brandColor;
  return color ? () => color : null;
}

interface Props {
  iconKind: string;
  size?: number;
  colorMapping: IconColor;
}

/** The mark of a forge, or the sign of a pull request. */
export function ForgeBrandIcon({ iconKind, size = 16, colorMapping }: Props) {
  return <ThemedIcon icon={getForgeIconComponent(iconKind)} size={size} color={colorMapping} />;
}
