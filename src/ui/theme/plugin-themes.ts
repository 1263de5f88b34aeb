import { z } from "zod";
import { buildDarkSemanticColors, buildLightSemanticColors } from "./semantic-colors";
import { buildDarkTheme, buildLightTheme, darkTheme, lightTheme, type Theme } from "./themes";

/** Styles put an opacity behind a colour, which "#abc" would not bear. */
const HexColorSchema = z
  .string()
  .regex(/^#(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i, "Must be a hex color")
  .transform((color) => color.replace(/^#(.)(.)(.)$/, "#$1$1$2$2$3$3"));

const PluginThemeContributionSchema = z.strictObject({
  id: z.string(),
  name: z.string().trim().min(1).max(60),
  appearance: z.enum(["light", "dark"]),
  colors: z.strictObject({
    background: HexColorSchema,
    foreground: HexColorSchema,
    raised: HexColorSchema,
    control: HexColorSchema,
    border: HexColorSchema,
    accent: HexColorSchema.optional(),
    mutedForeground: HexColorSchema,
    ring: HexColorSchema,
  }),
});

/** A theme as a plugin registers it. */
export type PluginThemeContribution = z.infer<typeof PluginThemeContributionSchema>;

/** Throws for anything that is not a theme. */
export function parsePluginThemeContribution(value: unknown): PluginThemeContribution {
  return PluginThemeContributionSchema.parse(value);
}

function buildPluginTheme({ appearance, colors }: PluginThemeContribution): Theme {
  const { background, foreground, raised, control, border, mutedForeground, ring, accent = foreground } = colors;
  const shared = {
    surface0: background,
    surface1: raised,
    surface2: control,
    surface3: border,
    surface4: ring,
    surfaceDiffEmpty: raised,
    foreground,
    foregroundMuted: mutedForeground,
    foregroundExtraMuted: ring,
    border,
    borderAccent: border,
    accent,
    accentBright: accent,
    accentForeground: background,
    terminalBrightBlack: ring,
    ring,
  };
  if (appearance === "dark") {
    const { destructive } = darkTheme.colors;
    return buildDarkTheme(
      buildDarkSemanticColors({ ...shared, surfaceSidebar: background, terminalBlack: control, destructive }),
    );
  }
  return buildLightTheme(
    buildLightSemanticColors({
      ...shared,
      surfaceSidebar: control,
      terminalBlack: foreground,
      destructive: lightTheme.colors.destructive,
      primary: foreground,
      primaryForeground: background,
    }),
  );
}

/** A plugin's theme as the appearance settings offer it. Its id is the same on every host that has the plugin. */
export interface ContributedTheme {
  id: string;
  serverId: string;
  name: string;
  swatch: string;
  theme: Theme;
}

export interface PluginWithThemes {
  id: string;
  serverId: string;
  themes: readonly PluginThemeContribution[];
}

/** Lists each theme once, from the preferred host or else from the first plugin in the list that has it. */
export function collectPluginThemes(
  plugins: readonly PluginWithThemes[],
  supportedServerIds: ReadonlySet<string>,
  getPreferredHost: (themeId: string) => string | null,
): ContributedTheme[] {
  const candidates = new Map<string, { serverId: string; contribution: PluginThemeContribution }[]>();
  for (const { id, serverId, themes } of plugins) {
    if (!supportedServerIds.has(serverId)) continue;
    for (const contribution of themes) {
      const themeId = `${id}/theme/${contribution.id}`;
      candidates.set(themeId, [...(candidates.get(themeId) ?? []), { serverId, contribution }]);
    }
  }
  return [...candidates].map(([id, sources]) => {
    const preferred = getPreferredHost(id);
    const { serverId, contribution } = sources.find((source) => source.serverId === preferred) ?? sources[0]!;
    const { name, colors } = contribution;
    return { id, serverId, name, swatch: colors.background, theme: buildPluginTheme(contribution) };
  });
}
