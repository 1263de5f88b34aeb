import type { EditedConfig } from "./edited-config";

/** Keeps what was typed while its form is away: when the line drops, or the file can't be read. */
export class DraftKeeper {
  #kept: { place: string; edited: EditedConfig } | null = null;

  keep(place: string, edited: EditedConfig): void {
    this.#kept = { place, edited };
  }

  /** Undefined for the file of another place. */
  recall(place: string): EditedConfig | undefined {
    return this.#kept?.place === place ? this.#kept.edited : undefined;
  }
}
