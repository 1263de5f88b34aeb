import { setImmediate, setTimeout } from "node:timers/promises";

/** The time in which scripted agents live. */
export class Pace {
  /** 1 is how fast a person would expect an agent to be; with Infinity nothing waits. */
  speed: number;

  constructor(speed = 1) {
    this.speed = speed;
  }

  now(): Date {
    return new Date();
  }

  async wait(milliseconds: number, signal?: AbortSignal): Promise<void> {
    if (this.speed === Infinity) await setImmediate(undefined, { signal });
    else await setTimeout(milliseconds / this.speed, undefined, { signal });
  }
}

/** For what has happened already: its clock moves on without any waiting. */
export class PastPace extends Pace {
  #now: number;

  constructor(start: Date) {
    super(Infinity);
    this.#now = start.getTime();
  }

  override now(): Date {
    return new Date(this.#now);
  }

  override async wait(milliseconds: number, signal?: AbortSignal): Promise<void> {
    this.#now += milliseconds;
    signal?.throwIfAborted();
  }
}
