import { createFewAtOnce } from "../../../src/base/few-at-once.ts";
import { ForgeError } from "./forge-error.ts";
import { steadyTime } from "./steady-time.ts";

/** In milliseconds, for a forge that says "too many" and not for how long. */
const usualPeace = 60_000;
/** The same for one that wants it for longer: its clock or this host's may be wrong. All count their requests by the hour. */
const longestPeace = 60 * 60_000;

/** The way to one site: a slow one holds up no other, and one that wants it is left in peace. */
export class SiteLine {
  readonly #brand: string;
  readonly #inTurn = createFewAtOnce(6);
  #peaceUntil = 0;
  /** How often in a row the forge has not said for how long. */
  #vague = 0;

  constructor(brand: string) {
    this.#brand = brand;
  }

  /** Fails at once while the site is left in peace. */
  run<Result>(step: () => Promise<Result>): Promise<Result> {
    return this.#inTurn(async () => {
      if (steadyTime() < this.#peaceUntil) throw this.#tellPeace();
      const result = await step();
      this.#vague = 0;
      return result;
    });
  }

  /** To be thrown when the forge has said "too many". `ms` is for how long it wants peace, if it said so. */
  leaveInPeace(ms?: number): ForgeError {
    const peace = Math.min(ms ?? usualPeace * 2 ** this.#vague++, longestPeace);
    this.#peaceUntil = Math.max(this.#peaceUntil, steadyTime() + peace);
    return this.#tellPeace();
  }

  #tellPeace(): ForgeError {
    const minutes = Math.ceil((this.#peaceUntil - steadyTime()) / 60_000);
    const when = minutes > 1 ? `in ${minutes} minutes` : "in a minute";
    return new ForgeError("tooMany", `${this.#brand} has had too many requests from you, and is asked again ${when}.`);
  }
}
