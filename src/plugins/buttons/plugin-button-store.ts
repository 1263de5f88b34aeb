/*
 * Keeps the buttons that plugins add and the state of each in every place where it is drawn. An
 * added button is stored once; its entry for a place arises when getButtons first asks for that
 * place, and setOpen and run then work by that entry's key. Changes replace records instead of
 * altering them, and listeners are called after each change, so a view can compare records by
 * identity.
 */
import { Listeners } from "@/base/listeners";
import type { PluginActionContext } from "../records/action-context";
import type { PluginButton, PluginButtonBehavior, PluginButtonEntry } from "../records/buttons";
import type { InstalledPlugin } from "../records/installed-plugin";
import { readButton } from "./read-button";
import { runButtonAction } from "./run-button-action";

export interface PluginButtonHandle {
  /** Puts another description in the place of the old one. */
  update: (button: PluginButton) => void;
  /**
   * Drops the button with its state in all places. A later update finds no such key and does not
   * bring it back.
   */
  remove: () => void;
}

/** Where buttons are drawn: above an agent's composer, or without an agent in the workspace's header. */
export interface PluginButtonPlace {
  serverId: string;
  workspaceId: string;
  agentId: string | null;
}

/**
 * One record per call to add, however many places show it.
 */
interface AddedButton {
  key: string;
  installation: InstalledPlugin;
  placement: PluginButtonEntry["placement"];
  button: PluginButton;
}

type RunAction = (entry: PluginButtonEntry, onSelect: (context: PluginActionContext) => unknown) => Promise<void>;

/** The buttons that plugins have added. One that stands in several places is open or busy in each by itself. */
export class PluginButtonStore {
  readonly #changed = new Listeners();
  readonly #runAction: RunAction;
  /**
   * By place key, filled only by getButtons; a key that was not handed out there has no effect in
   * setOpen or run.
   */
  readonly #entries = new Map<string, PluginButtonEntry>();
  #added: readonly AddedButton[] = [];
  /**
   * Only ever grows, so the key of a removed button is not given out again.
   */
  #count = 0;

  constructor(runAction: RunAction) {
    this.#runAction = runAction;
  }

  /**
   * A bound property, so it can be passed on without its store.
   */
  readonly subscribe = (listener: () => void): (() => void) => this.#changed.add(listener);

  addComposerPill(installation: InstalledPlugin, button: PluginButton): PluginButtonHandle {
    return this.#add({ installation, placement: "composer", button });
  }

  addHeaderButton(installation: InstalledPlugin, button: PluginButton): PluginButtonHandle {
    return this.#add({ installation, placement: "header", button });
  }

  #add(added: Omit<AddedButton, "key">): PluginButtonHandle {
    this.#count += 1;
    const key = `${added.installation.id}:${this.#count}`;
    // Serves both handle functions: a button replaces the description, null removes it.
    const replace = (button: PluginButton | null) => {
      // Read before the list is touched, so if reading throws, the old description stays.
      const changed = button && { button: readButton(button, added.installation.id) };
      this.#added = this.#added.flatMap((each) => (each.key !== key ? each : changed ? { ...each, ...changed } : []));
      if (!button)
        for (const place of this.#entries.keys()) if (place.startsWith(`${key}:`)) this.#entries.delete(place);
      this.#changed.call();
    };
    this.#added = [...this.#added, { ...added, key, button: readButton(added.button, added.installation.id) }];
    this.#changed.call();
    return { update: replace, remove: () => replace(null) };
  }

  /** The buttons of that place, each the same record until something of it changes. */
  getButtons(place: PluginButtonPlace): PluginButtonEntry[] {
    return this.#added.filter((added) => buttonMatches(added, place)).map((added) => this.#placeButton(added, place));
  }

  #placeButton({ key, ...added }: AddedButton, { workspaceId, agentId }: PluginButtonPlace): PluginButtonEntry {
    const placeKey = `${key}:${workspaceId}:${agentId ?? ""}`;
    const known = this.#entries.get(placeKey);
    // An update stores another button object, which is what makes this comparison fail and a new
    // record arise.
    if (known?.button === added.button) return known;
    const context = { workspaceId, ...(agentId !== null && { agentId }) };
    // The order matters: defaults first, then the state known for this place, then the current
    // description, and the place key last.
    const entry = { context, pending: false, open: false, ...known, ...added, key: placeKey };
    this.#entries.set(placeKey, entry);
    return entry;
  }

  #change(key: string, changed: Partial<Pick<PluginButtonEntry, "open" | "pending">>): void {
    const entry = this.#entries.get(key);
    // The button may be removed while its action runs; the end of the run must not put its entry
    // back.
    if (!entry) return;
    this.#entries.set(key, { ...entry, ...changed });
    this.#changed.call();
  }

  setOpen(key: string, open: boolean): void {
    // Setting the same value again calls no listener.
    if (this.#entries.get(key)?.open !== open) this.#change(key, { open });
  }

  /** Runs the action that the path of menu items leads to. Fails as the action does. */
  async run(key: string, path: readonly string[]): Promise<void> {
    const entry = this.#entries.get(key);
    const behavior = entry && findBehavior(entry.button.behavior, path);
    // An unknown key, a running action or a path that ends at no action all resolve quietly.
    if (!entry || entry.pending || behavior?.kind !== "action") return;
    // Set before the first await, so a second press right after the first already finds the entry
    // busy.
    this.#change(key, { pending: true });
    try {
      await this.#runAction(entry, behavior.onSelect);
    } finally {
      // Runs after failure too, while the error goes on to the caller. It starts from the current
      // entry, so an open state changed meanwhile is kept.
      this.#change(key, { pending: false });
    }
  }
}

/**
 * Takes one id per level: ["more", "first"] finds "more" in the button's menu, then "first" in the
 * menu of "more". An empty path means the button's own behavior.
 */
function findBehavior(behavior: PluginButtonBehavior, path: readonly string[]): PluginButtonBehavior | undefined {
  const [id, ...rest] = path;
  if (id === undefined) return behavior;
  const item = behavior.kind === "menu" ? behavior.items.find((entry) => entry.id === id) : undefined;
  // Separators have an id but no behavior, so a path that ends at one finds nothing.
  return item && "behavior" in item ? findBehavior(item.behavior, rest) : undefined;
}

/**
 * A button that names no workspace or agent fits every one. In the header only the workspace is
 * compared, and an agentId on the button plays no part.
 */
function buttonMatches({ installation, placement, button }: AddedButton, place: PluginButtonPlace): boolean {
  const { serverId, workspaceId, agentId } = place;
  return (
    installation.serverId === serverId &&
    placement === (agentId === null ? "header" : "composer") &&
    (button.workspaceId ?? workspaceId) === workspaceId &&
    (agentId === null || (button.agentId ?? agentId) === agentId)
  );
}

/** The instance that the app uses. */
export const pluginButtonStore = new PluginButtonStore(runButtonAction);
