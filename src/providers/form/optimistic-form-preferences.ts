import type { FormPreferences } from "./form-preferences";
import { updateFormPreferences, type FormPreferencesUpdate } from "./form-preferences-store";

/** The preferences as they will be once all that was chosen is written: the next choice builds on them. */
export class OptimisticFormPreferences {
  #committed: FormPreferences;
  readonly #pending = new Map<number, FormPreferencesUpdate>();
  #nextId = 0;

  constructor(committed: FormPreferences) {
    this.#committed = committed;
  }

  current(): FormPreferences {
    return [...this.#pending.values()].reduce(updateFormPreferences, this.#committed);
  }

  /** Gives the number by which the update is settled. */
  begin(update: FormPreferencesUpdate): number {
    const id = this.#nextId;
    this.#nextId += 1;
    this.#pending.set(id, update);
    return id;
  }

  /** `committed` holds this update and all before it. */
  commit(id: number, committed: FormPreferences): void {
    this.#pending.delete(id);
    this.#committed = committed;
  }

  reject(id: number): void {
    this.#pending.delete(id);
  }

  /** Takes a record that has come from elsewhere. While something is being written it may be older than that. */
  reconcile(committed: FormPreferences): void {
    if (this.#pending.size === 0) this.#committed = committed;
  }
}
