/*
 * Builds the functions through which a plugin registers its contributions, on top of a list that
 * is given as `has` and `add`. A call first tidies the id, name or kind, asks `has` whether the
 * key is taken, and hands a checked entry to `add` as its last step, so a failed check leaves the
 * list as it was. No state is kept here: duplicates are known through `has` alone, and what `add`
 * returns goes straight back to the plugin.
 */
import type { PluginAttachmentSource } from "@/protocol/plugin-sdk";
import type { PluginPanelLocation } from "@/session/workspace-tabs/plugin-panel-locations";
import { parsePluginThemeContribution, type PluginThemeContribution } from "@/ui/theme/plugin-themes";
import { assertPluginIcon } from "../icons/icon-set";
import {
  PLUGIN_TIMELINE_ITEM_TYPES,
  type PluginClientSlashCommand,
  type PluginCommandCenterItem,
  type PluginContributions,
  type PluginSettingsScreen,
  type PluginSidebarItem,
  type PluginSurface,
  type PluginTimelineRenderer,
  type PluginTimelineTransformer,
  type PluginWorkspacePanel,
} from "../records/contributions";

/** Takes a contribution back. Only the first call counts. */
export type RemoveContribution = () => void;

/**
 * Keys count per kind: a surface and a sidebar item may both be called `a`, since each question
 * and each addition names the kind too.
 */
export interface ContributionList {
  /** Whether the plugin has such a contribution under this key. */
  has: (kind: keyof PluginContributions, key: string) => boolean;
  /**
   * The key is passed beside the contribution because it isn't always one of its fields: a
   * timeline renderer goes under `chart/2`. Ask `has` before calling this.
   */
  add: <Kind extends keyof PluginContributions>(
    kind: Kind,
    key: string,
    contribution: PluginContributions[Kind][number],
  ) => RemoveContribution;
}

// The types say what plugins should pass, and they are plain JavaScript: all that matters is checked.

function check(holds: unknown, message: string): void {
  // Any falsy value fails, which is how an empty text is refused in `readText`.
  if (!holds) throw new Error(message);
}

/**
 * Trims before it matches, so ` p ` becomes `p`, while `Big`, `1st` and a blank text throw.
 * Callers must go on with the returned id, as the given one may still have its spaces. The message
 * quotes the value as it was given.
 */
function readId(label: string, value: string): string {
  const id = value.trim();
  check(/^[a-z][a-z0-9-]*$/.test(id), `Invalid ${label}: ${value}`);
  return id;
}

/**
 * Whatever isn't a string counts as empty, so a missing title ends in the caller's message and not
 * in a TypeError from `trim`.
 */
function readText(value: string, message: string): string {
  const text = typeof value === "string" ? value.trim() : "";
  check(text, message);
  return text;
}

/**
 * Function and class components pass. What `memo` or `forwardRef` gives is an object and doesn't.
 */
const isFunction = (value: unknown) => typeof value === "function";

/**
 * Only `undefined` means the default. `null` and an empty list both fail the first check.
 */
function readLocations(id: string, locations: readonly PluginPanelLocation[] | undefined) {
  if (locations === undefined) return ["workspace" as const];
  check(Array.isArray(locations) && locations.length > 0, `Workspace panel ${id} must support at least one location`);
  for (const location of locations)
    check(
      location === "workspace" || location === "explorer",
      `Workspace panel ${id} has invalid location: ${location}`,
    );
  // A set drops repeats: `["explorer", "explorer"]` has size 1 against length 2 and throws.
  check(new Set(locations).size === locations.length, `Workspace panel ${id} has duplicate locations`);
  // A copy, so that a later change to the plugin's own array doesn't reach the panel.
  return [...locations];
}

/**
 * Plugins may leave the locations out, but a listed panel has them, because `readLocations` fills
 * them in.
 */
type WithoutLocations = Omit<PluginWorkspacePanel, "locations"> & Partial<Pick<PluginWorkspacePanel, "locations">>;

/** The calls by which a plugin brings something into the app. Each checks everything first, and then adds it or throws. */
export function createRegistrations({ has, add }: ContributionList) {
  return {
    addSettingsScreen(screen: PluginSettingsScreen): RemoveContribution {
      const id = readId("settings screen id", screen.id);
      check(!has("settingsScreens", id), `Duplicate settings screen: ${id}`);
      readText(screen.title, `Invalid settings screen: ${id}`);
      assertPluginIcon(screen.icon);
      // The tidied id comes after the spread, so that it wins over the one the plugin gave.
      return add("settingsScreens", id, { ...screen, id });
    },
    addSurface(surfaceId: string, Component: PluginSurface["Component"]): RemoveContribution {
      const id = readId("surface id", surfaceId);
      check(!has("surfaces", id), `Duplicate surface: ${id}`);
      check(isFunction(Component), `Surface ${id} is not a component`);
      return add("surfaces", id, { id, Component });
    },
    addSidebarItem(item: PluginSidebarItem): RemoveContribution {
      const id = readId("sidebar item id", item.id);
      check(!has("sidebarItems", id), `Duplicate sidebar item: ${id}`);
      const title = readText(item.title, `Sidebar item ${id} has no title`);
      const icon = readText(item.icon, `Sidebar item ${id} has no icon`);
      assertPluginIcon(icon);
      // Only the form of the id is checked here. Whether the surface exists is looked up when
      // setup is over, so a plugin may add the item before its surface.
      const surface = readId("sidebar surface id", item.surface);
      return add("sidebarItems", id, { id, title, icon, surface });
    },
    addWorkspacePanel(panel: WithoutLocations): RemoveContribution {
      const id = readId("workspace panel id", panel.id);
      check(!has("workspacePanels", id), `Duplicate workspace panel: ${id}`);
      const title = readText(panel.title, `Workspace panel ${id} has no title`);
      const icon = readText(panel.icon, `Workspace panel ${id} has no icon`);
      check(["workspace", "agent"].includes(panel.context), `Workspace panel ${id} has invalid context`);
      check(isFunction(panel.Component), `Workspace panel ${id} is not a component`);
      assertPluginIcon(icon);
      const locations = readLocations(id, panel.locations);
      return add("workspacePanels", id, { ...panel, id, title, icon, locations });
    },
    addCommandCenterItem(item: PluginCommandCenterItem): RemoveContribution {
      const id = readId("Command Center item id", item.id);
      check(!has("commandCenterItems", id), `Duplicate Command Center item: ${id}`);
      const title = readText(item.title, `Command Center item ${id} has no title`);
      const icon = readText(item.icon, `Command Center item ${id} has no icon`);
      check(["global", "workspace", "agent"].includes(item.context), `Command Center item ${id} has invalid context`);
      check(isFunction(item.onSelect), `Command Center item ${id} has no callback`);
      assertPluginIcon(icon);
      // Blank keywords are dropped: `[" a ", " "]` becomes `["a"]`.
      const keywords = item.keywords?.map((keyword) => keyword.trim()).filter(Boolean);
      // Without keywords the spread adds nothing. An empty list is truthy and so is kept as an
      // empty list.
      return add("commandCenterItems", id, { ...item, id, title, icon, ...(keywords && { keywords }) });
    },
    addSlashCommand(command: PluginClientSlashCommand): RemoveContribution {
      const name = readId("client slash command name", command.name);
      check(!has("clientSlashCommands", name), `Duplicate client slash command: ${name}`);
      const description = readText(command.description, `Client slash command ${name} has no description`);
      check(["workspace", "agent"].includes(command.context), `Client slash command ${name} has invalid context`);
      check(isFunction(command.onSubmit), `Client slash command ${name} has no callback`);
      // Unlike the description, the hint may be empty, but it has to be a string.
      const argumentHint = command.argumentHint.trim();
      return add("clientSlashCommands", name, { ...command, name, description, argumentHint });
    },
    addAttachmentSource(source: PluginAttachmentSource): RemoveContribution {
      const id = readId("attachment source id", source.id);
      check(!has("attachmentSources", id), `Duplicate attachment source: ${id}`);
      const title = readText(source.title, `Attachment source ${id} has no title`);
      const icon = readText(source.icon, `Attachment source ${id} has no icon`);
      const pickerTitle = readText(source.pickerTitle, `Attachment source ${id} has no picker title`);
      const searchPlaceholder = readText(source.searchPlaceholder, `Attachment source ${id} has no search placeholder`);
      const name = readText(source.search.name, `Attachment source ${id} has no search RPC`);
      assertPluginIcon(icon);
      // Only the name of the search is checked and trimmed; its other fields pass through as they
      // are.
      const search = { ...source.search, name };
      return add("attachmentSources", id, { id, title, icon, pickerTitle, searchPlaceholder, search });
    },
    addTheme(theme: PluginThemeContribution): RemoveContribution {
      const id = readId("theme id", theme.id);
      check(!has("themes", id), `Duplicate theme: ${id}`);
      // The parser gets the tidied id, and what it returns is what is listed. If it throws, `add`
      // has not been called yet.
      return add("themes", id, parsePluginThemeContribution({ ...theme, id }));
    },
    addTimelineTransformer(transformer: PluginTimelineTransformer): RemoveContribution {
      const id = readId("timeline transformer id", transformer.id);
      check(!has("timelineTransformers", id), `Duplicate timeline transformer: ${id}`);
      // JavaScript plugins can leave out `query`. Reading it this way turns that into the message
      // below instead of a TypeError.
      const itemType = (transformer.query as Partial<typeof transformer.query> | undefined)?.itemType;
      check(typeof itemType === "string", `Timeline transformer ${id} has no item type`);
      const isKnown = PLUGIN_TIMELINE_ITEM_TYPES.some((type) => type === itemType);
      check(isKnown, `Timeline transformer ${id} has invalid item type: ${itemType}`);
      check(isFunction(transformer.transform), `Timeline transformer ${id} has no transform`);
      // It is kept as the plugin's own object, so its id can't be mended.
      check(transformer.id === id, `Invalid timeline transformer id: ${transformer.id}`);
      // The entry is the plugin's object itself, not a copy, so changes the plugin makes to it
      // later show in the list.
      return add("timelineTransformers", id, transformer);
    },
    addTimelineRenderer(renderer: PluginTimelineRenderer): RemoveContribution {
      const kind = readId("timeline renderer kind", renderer.kind);
      const { version, Component } = renderer;
      // `isInteger` refuses `"1"`, `1.5` and `NaN` alike, so the version has one spelling in the
      // key.
      check(Number.isInteger(version) && version >= 1, `Timeline renderer ${kind} has invalid version`);
      // A kind may have several versions side by side: `a/1` and `a/2` are both fine, and a second
      // `a/1` throws. A kind can't contain a slash, so no two pairs share a key.
      const key = `${kind}/${version}`;
      check(!has("timelineRenderers", key), `Duplicate timeline renderer: ${key}`);
      const schema = renderer.schema as Partial<typeof renderer.schema> | undefined;
      // Any object with a `safeParse` function will do; the schema isn't tried out here.
      check(isFunction(schema?.safeParse), `Timeline renderer ${key} has no schema`);
      check(isFunction(Component), `Timeline renderer ${key} is not a component`);
      return add("timelineRenderers", key, { ...renderer, kind });
    },
  };
}
/**
 * Derived from the object above, so a function added there becomes part of what plugins are given.
 */
export type PluginRegistrations = ReturnType<typeof createRegistrations>;
