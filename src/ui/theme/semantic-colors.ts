interface BaseColors {
  surface0: string;
  surface1: string;
  surface2: string;
  surface3: string;
  surface4: string;
  surfaceDiffEmpty: string;
  surfaceSidebar: string;
  foregroundMuted: string;
  foregroundExtraMuted: string;
  border: string;
  borderAccent: string;
  accent: string;
  accentBright: string;
  accentForeground?: string;
  destructive: string;
  terminalBlack: string;
  terminalBrightBlack: string;
}

export interface LightBaseColors extends BaseColors {
  foreground: string;
  primary: string;
  primaryForeground: string;
  ring: string;
}

export interface DarkBaseColors extends BaseColors {
  foreground?: string;
  ring?: string;
}

/** What all themes of one colour scheme share. */
const light = {
  interactionHighlight: "rgba(0, 0, 0, 0.06)",
  diffAddition: "#15803d",
  diffDeletion: "#b91c1c",
  statusSuccess: "#3e704a",
  statusDanger: "#9d433b",
  statusWarning: "#7b5d39",
  statusMerged: "#7347af",
  statusSuccessTint: "#3e704a1f",
  statusDangerTint: "#9d433b1f",
  statusWarningTint: "#7b5d391f",
  statusDotSuccess: "#299f51",
  statusDotDanger: "#f12e2f",
  statusDotWarning: "#b37824",
  statusDotRunning: "#268ae0",
};
const lightTerminal = {
  selectionBackground: "rgba(0, 0, 0, 0.15)",
  red: "#dc2626",
  green: "#16a34a",
  yellow: "#ca8a04",
  blue: "#2563eb",
  magenta: "#9333ea",
  cyan: "#0891b2",
  white: "#ffffff",
  brightRed: "#ef4444",
  brightGreen: "#22c55e",
  brightYellow: "#f59e0b",
  brightBlue: "#3b82f6",
  brightMagenta: "#a855f7",
  brightCyan: "#06b6d4",
  brightWhite: "#fafafa",
};

const dark: typeof light = {
  interactionHighlight: "rgba(255, 255, 255, 0.08)",
  diffAddition: "#4ade80",
  diffDeletion: "#ef4444",
  statusSuccess: "#6cb17b",
  statusDanger: "#d8847b",
  statusWarning: "#c09664",
  statusMerged: "#a890d5",
  statusSuccessTint: "#6cb17b29",
  statusDangerTint: "#d8847b29",
  statusWarningTint: "#c0966429",
  statusDotSuccess: "#35c264",
  statusDotDanger: "#f7796d",
  statusDotWarning: "#db932e",
  statusDotRunning: "#5caaf6",
};
const darkTerminal: typeof lightTerminal = {
  selectionBackground: "rgba(255, 255, 255, 0.2)",
  red: "#e07070",
  green: "#5dba80",
  yellow: "#d4a44a",
  blue: "#6a9de0",
  magenta: "#b07ad0",
  cyan: "#4aabb8",
  white: "#d4d4d8",
  brightRed: "#e89090",
  brightGreen: "#7ecf9a",
  brightYellow: "#e0be6e",
  brightBlue: "#8ab4e8",
  brightMagenta: "#c49ae0",
  brightCyan: "#6ec2cc",
  brightWhite: "#f0f0f2",
};

function buildSharedColors(base: BaseColors & { foreground: string }, terminal: typeof lightTerminal) {
  return {
    surface0: base.surface0,
    surface1: base.surface1,
    surface2: base.surface2,
    surface3: base.surface3,
    surface4: base.surface4,
    surfaceDiffEmpty: base.surfaceDiffEmpty,
    surfaceSidebar: base.surfaceSidebar,
    surfaceSidebarHover: base.surface1,
    foreground: base.foreground,
    foregroundMuted: base.foregroundMuted,
    foregroundExtraMuted: base.foregroundExtraMuted,
    border: base.border,
    borderAccent: base.borderAccent,
    accentBorder: base.borderAccent,
    accent: base.accent,
    accentBright: base.accentBright,
    success: base.accent,
    destructive: base.destructive,
    background: base.surface0,
    popoverForeground: base.foreground,
    secondary: base.surface2,
    secondaryForeground: base.foreground,
    muted: base.surface2,
    mutedForeground: base.foregroundMuted,
    input: base.surface2,
    terminal: {
      ...terminal,
      background: base.surface0,
      foreground: base.foreground,
      cursor: base.foreground,
      cursorAccent: base.surface0,
      selectionForeground: base.foreground,
      black: base.terminalBlack,
      brightBlack: base.terminalBrightBlack,
    },
  };
}

export function buildLightSemanticColors(base: LightBaseColors) {
  return {
    ...buildSharedColors(base, lightTerminal),
    ...light,
    surfaceSidebarSelected: base.surface3,
    surfaceWorkspace: base.surface0,
    accentForeground: base.accentForeground ?? base.surface0,
    destructiveForeground: base.surface0,
    successForeground: base.surface0,
    popover: base.surface0,
    primary: base.primary,
    primaryForeground: base.primaryForeground,
    ring: base.ring,
  };
}

export type SemanticColors = ReturnType<typeof buildLightSemanticColors>;

export function buildDarkSemanticColors({ foreground = "#fafafa", ...base }: DarkBaseColors): SemanticColors {
  return {
    ...buildSharedColors({ ...base, foreground }, darkTerminal),
    ...dark,
    surfaceSidebarSelected: base.surface2,
    surfaceWorkspace: base.surface1,
    accentForeground: base.accentForeground ?? "#ffffff",
    destructiveForeground: "#ffffff",
    successForeground: "#ffffff",
    popover: base.surface2,
    primary: foreground,
    primaryForeground: base.surface0,
    ring: base.ring ?? "#d4d4d8",
  };
}
