/*
 * Turns the outlines bundled with the app into logo components and maps each built-in provider
 * name to the component that stands for it. The components are made once, when the module loads,
 * so their identity holds across renders.
 */
import Svg, { Path } from "react-native-svg";
import { PackagePlus } from "@/ui/icons";
import drawings from "./builtin-drawings.json";
import type { BuiltinProviderIconName } from "./provider-icon-names";
import type { ProviderIcon, ProviderIconProps } from "./provider-icon-props";

interface Drawing {
  viewBox: string;
  paths: readonly { d: string; opacity?: number }[];
}

/**
 * The path data serves as the React key, so no two paths of one drawing may be the same.
 */
function createLogo(name: string, { viewBox, paths }: Drawing) {
  function Logo({ size = 16, color = "currentColor" }: ProviderIconProps) {
    return (
      <Svg width={size} height={size} viewBox={viewBox}>
        {paths.map(({ d, opacity }) => (
          <Path key={d} d={d} fill={color} fillRule="evenodd" opacity={opacity} />
        ))}
      </Svg>
    );
  }
  Logo.displayName = name;
  return Logo;
}

export const ClaudeIcon = createLogo("ClaudeIcon", drawings.claude);
export const CodexIcon = createLogo("CodexIcon", drawings.codex);
export const CopilotIcon = createLogo("CopilotIcon", drawings.copilot);
export const MiniMaxIcon = createLogo("MiniMaxIcon", drawings.minimax);
export const OmpIcon = createLogo("OmpIcon", drawings.omp);
export const OpenCodeIcon = createLogo("OpenCodeIcon", drawings.opencode);
export const PiIcon = createLogo("PiIcon", drawings.pi);

/**
 * The record type demands an entry for each built-in name; `kiro` gets a line icon in place of a
 * drawing.
 */
export const builtinIcons: Record<BuiltinProviderIconName, ProviderIcon> = {
  claude: ClaudeIcon,
  codex: CodexIcon,
  copilot: CopilotIcon,
  kiro: PackagePlus,
  minimax: MiniMaxIcon,
  omp: OmpIcon,
  opencode: OpenCodeIcon,
  pi: PiIcon,
};
