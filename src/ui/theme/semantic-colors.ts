/**
 * Turns a short list of base colours into the full set that a theme names by purpose. Both
 * builders pass their base and their scheme's terminal colours through buildSharedColors, then add
 * the constants of the scheme and the names whose source differs between light and dark. A dark
 * base may leave out more than a light one, and its builder fills the gaps. Both results have one
 * type, so code that reads a colour need not know the scheme.
 */
interface BaseColors {
  surface0: string;
  /**
   * Also the sidebar's hover colour and, in dark themes, the workspace.
   */
  surface1: string;
  /**
   * Also the secondary, muted and input colours; in dark themes popovers and the selected sidebar
   * entry take it too.
   */
  surface2: string;
  /**
   * In light themes this marks the selected sidebar entry.
   */
  surface3: string;
  surface4: string;
  surfaceDiffEmpty: string;
  surfaceSidebar: string;
  /**
   * Also colours the focus ring, so it has to stand out from the surfaces and not just be readable
   * as text.
   */
  foregroundMuted: string;
  foregroundExtraMuted: string;
  border: string;
  borderAccent: string;
  /**
   * Also serves as the success colour, and in light themes as the link colour.
   */
  accent: string;
  /**
   * Dark themes take their links from this one instead of accent.
   */
  accentBright: string;
  /**
   * Left out, it becomes surface0 in a light theme and white in a dark one.
   */
  accentForeground?: string;
  destructive: string;
  terminalBlack: string;
  terminalBrightBlack: string;
}

/**
 * Nothing here has a default: a light theme names its own foreground, primary pair and ring.
 */
export interface LightBaseColors extends BaseColors {
  foreground: string;
  primary: string;
  primaryForeground: string;
  ring: string;
}

/**
 * A dark theme has no primary of its own: the builder uses the foreground, with surface0 on top.
 */
export interface DarkBaseColors extends BaseColors {
  foreground?: string;
  ring?: string;
}

/** What all themes of one colour scheme share. */
const light = {
  interactionHighlight: "rgba(0, 0, 0, 0.06)",
  /** How a row shows its state, on whatever surface it lies: never more than one of these at a time. */
  highlight: {
    hovered: "rgba(24, 24, 27, 0.045)",
    selected: "rgba(24, 24, 27, 0.07)",
    /** Where the keyboard is. */
    active: "rgba(24, 24, 27, 0.09)",
    pressed: "rgba(24, 24, 27, 0.12)",
  },
  /** Behind a dialog. */
  backdrop: "rgba(24, 24, 27, 0.4)",
  diffAdditionTint: "#15803d1f",
  diffAdditionWord: "#15803d47",
  diffDeletionTint: "#b91c1c17",
  diffDeletionWord: "#b91c1c3d",
  infoTint: "#268ae01a",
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
/**
 * The terminal colours that do not depend on the theme. Black, bright black, background, cursor
 * and the text colours come from the base.
 */
const lightTerminal = {
  selectionBackground: "rgba(0, 0, 0, 0.15)",
  red: "#b91c1c",
  green: "#166534",
  yellow: "#854d0e",
  blue: "#1d4ed8",
  magenta: "#7e22ce",
  cyan: "#155e75",
  // Programs write with white as well; on a light page that has to be a grey.
  white: "#6b6b74",
  brightRed: "#dc2626",
  brightGreen: "#15803d",
  brightYellow: "#a16207",
  brightBlue: "#2563eb",
  brightMagenta: "#9333ea",
  brightCyan: "#0e7490",
  brightWhite: "#52525b",
};

/**
 * Typed after the light set, so a key added to one and not to the other fails to compile.
 */
const dark: typeof light = {
  interactionHighlight: "rgba(255, 255, 255, 0.08)",
  highlight: {
    hovered: "rgba(255, 255, 255, 0.05)",
    selected: "rgba(255, 255, 255, 0.08)",
    active: "rgba(255, 255, 255, 0.1)",
    pressed: "rgba(255, 255, 255, 0.14)",
  },
  backdrop: "rgba(0, 0, 0, 0.6)",
  diffAdditionTint: "#4ade8021",
  diffAdditionWord: "#4ade804d",
  diffDeletionTint: "#f871711f",
  diffDeletionWord: "#f8717147",
  infoTint: "#5caaf626",
  diffAddition: "#4ade80",
  diffDeletion: "#f87171",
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
  red: "#e37878",
  green: "#5dba80",
  yellow: "#d4a44a",
  blue: "#6a9de0",
  magenta: "#b783d6",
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

/**
 * The foreground is required here although a dark base may lack it, so the default must be filled
 * in before the call.
 */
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
    /** Around what the keyboard is on, and the edge of a field that is being written in. */
    focusRing: base.foregroundMuted,
    /** The track of a switch that is off. */
    trackOff: base.foregroundExtraMuted,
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
    link: base.accent,
    primary: base.primary,
    primaryForeground: base.primaryForeground,
    ring: base.ring,
  };
}

/**
 * Derived from the light builder, which makes that one the place to add a colour; the dark builder
 * then fails to compile until it has the colour too.
 */
export type SemanticColors = ReturnType<typeof buildLightSemanticColors>;

/**
 * Destructuring takes the foreground out of base, so it has to be put back for the shared colours.
 * The default applies to undefined alone.
 */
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
    link: base.accentBright,
    primary: foreground,
    primaryForeground: base.surface0,
    ring: base.ring ?? "#d4d4d8",
  };
}
