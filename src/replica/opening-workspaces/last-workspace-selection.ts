import { z } from "zod";
import { Listeners } from "@/base/listeners";

const id = z.string().trim().min(1);
const LastWorkspaceSelectionSchema = z.strictObject({ serverId: id, workspaceId: id });
/** The workspace that was open last. */
export type LastWorkspaceSelection = z.infer<typeof LastWorkspaceSelectionSchema>;

export const LAST_WORKSPACE_SELECTION_STORAGE_KEY = "ruvak:last-workspace-route-selection";

export interface LastWorkspaceSelectionStorage {
  read: () => Promise<string | null>;
  write: (text: string) => Promise<void>;
  clear: () => Promise<void>;
}

function parseStored(text: string): LastWorkspaceSelection | null {
  try {
    return LastWorkspaceSelectionSchema.parse(JSON.parse(text));
  } catch {
    return null;
  }
}

/** What is chosen while storage is still being read goes before what it holds. Storage that fails only forgets. */
export function createLastWorkspaceSelectionStore(storage: LastWorkspaceSelectionStorage) {
  return new LastWorkspaceSelectionStore(storage);
}

class LastWorkspaceSelectionStore {
  readonly #storage: LastWorkspaceSelectionStorage;
  readonly #listeners = new Listeners();
  #selection: LastWorkspaceSelection | null = null;
  #hydration: Promise<void> | undefined;
  #isHydrated = false;
  #hasChosen = false;

  constructor(storage: LastWorkspaceSelectionStorage) {
    this.#storage = storage;
  }

  readonly getSelection = (): LastWorkspaceSelection | null => this.#selection;
  readonly isHydrated = (): boolean => this.#isHydrated;
  readonly subscribe = (listener: () => void): (() => void) => this.#listeners.add(listener);

  /** Reads storage once. Never rejects. */
  readonly hydrate = (): Promise<void> => (this.#hydration ??= this.#hydrate());

  /** Ignores what is no selection. */
  readonly remember = (candidate: LastWorkspaceSelection): void => {
    const { data } = LastWorkspaceSelectionSchema.safeParse(candidate);
    const held = this.#selection;
    if (!data || (held?.serverId === data.serverId && held.workspaceId === data.workspaceId)) return;
    this.#selection = data;
    this.#hasChosen = true;
    this.#listeners.call();
    this.#storage.write(JSON.stringify(data)).catch(() => {}); // it is held until the app ends
  };

  async #hydrate(): Promise<void> {
    const text = await this.#storage.read().catch(() => null);
    if (text && !this.#hasChosen) {
      this.#selection = parseStored(text);
      if (!this.#selection) this.#storage.clear().catch(() => {}); // it would be ignored next time too
    }
    this.#isHydrated = true;
    this.#listeners.call();
  }
}
