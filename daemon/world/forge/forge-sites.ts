import type { ForgeId } from "../../../src/protocol/forge.ts";
import { forgeFromRemoteUrl, parseRemoteUrl } from "../../../src/protocol/forge-links.ts";
import type { ForgeAccess, ForgeConnection, ForgeModule, ForgeSite } from "./forge-module.ts";
import { steadyTime } from "./steady-time.ts";

// In milliseconds. People sign in and out in a terminal, which nobody hears of.

/**
 * How long an answer holds. Where nobody is signed in, its person may be doing that right now, and waits for it to count.
 * That somebody has signed out shows by the forge's own answers.
 */
const accessHolds = { authenticated: 10 * 60_000, unauthenticated: 30_000, cli_missing: 30_000 };
/** The same for a site whose name doesn't tell which forge it is: each look starts all programs. */
const doubtHolds = 5 * 60_000;

/** Where a remote is at home. */
export interface ForgeHome {
  site: ForgeSite;
  /** The repository's path there. */
  project: string;
  access: ForgeAccess;
  /** To be asked for nothing while the access isn't "authenticated". */
  forge: ForgeConnection;
}

/** Finds out which forge a remote belongs to, and who is signed in there. */
export class ForgeSites {
  readonly #modules: readonly ForgeModule[];
  /** By the remote's address. */
  readonly #special = new Map<string, ForgeModule>();
  readonly #forges = new Map<string, ForgeConnection>();
  readonly #accesses = new Map<string, { until: number; access: Promise<ForgeAccess> }>();

  constructor(modules: readonly ForgeModule[]) {
    this.#modules = modules;
  }

  /** Has this module answer for one remote, and for no other. */
  reserve(remoteUrl: string, module: ForgeModule): void {
    this.#special.set(remoteUrl, module);
  }

  /** Nothing for a remote that is on no forge, or on one that this host can't know: its name doesn't tell. */
  async find(remoteUrl: string | null): Promise<ForgeHome | undefined> {
    const place = parseRemoteUrl(remoteUrl);
    if (!place) return undefined;
    const { host, site: url } = place;
    const project = readProject(place.path);
    if (!project) return undefined;
    const named = forgeFromRemoteUrl(remoteUrl);
    const describe = async (module: ForgeModule, forge: ForgeId): Promise<ForgeHome> => {
      const site = { forge, host, url };
      const access = await this.#findAccess(module, site, named !== null);
      return { site, project, access, forge: this.#connect(module, site) };
    };
    const special = this.#special.get(remoteUrl ?? "");
    if (special) return describe(special, named ?? special.forges[0]!);
    const module = named && this.#modules.find(({ forges }) => forges.includes(named));
    if (module) return describe(module, named);
    if (named) return undefined;
    // The site can be any of them. It is one of those that the person has signed in to, or it is asked for nothing.
    for (const candidate of this.#modules) {
      const home = await describe(candidate, candidate.forges[0]!).catch(() => undefined);
      if (home?.access === "authenticated") return home;
    }
    return undefined;
  }

  /** To be called when somebody wants to know anew who is signed in where this remote is at home. */
  forgetAccess(remoteUrl: string | null): void {
    const site = parseRemoteUrl(remoteUrl)?.site;
    for (const key of this.#accesses.keys()) if (key.endsWith(` ${site}`)) this.#accesses.delete(key);
  }

  #findAccess(module: ForgeModule, site: ForgeSite, isNamed: boolean): Promise<ForgeAccess> {
    const key = this.#nameSite(module, site);
    const known = this.#accesses.get(key);
    if (known && steadyTime() < known.until) return known.access;
    const asked = { until: Infinity, access: module.findAccess(site) };
    this.#accesses.set(key, asked);
    asked.access.then(
      (access) => {
        const isDoubtful = !isNamed && access !== "authenticated";
        asked.until = steadyTime() + (isDoubtful ? doubtHolds : accessHolds[access]);
      },
      () => this.#accesses.delete(key),
    );
    return asked.access;
  }

  #nameSite(module: ForgeModule, { forge, url }: ForgeSite): string {
    return `${this.#modules.indexOf(module)} ${forge} ${url}`;
  }

  #connect(module: ForgeModule, site: ForgeSite): ForgeConnection {
    const key = this.#nameSite(module, site);
    const forge = this.#forges.get(key) ?? module.connect(site);
    this.#forges.set(key, forge);
    return forge;
  }
}

/** Nothing where the address is no sound one: it was typed, or written by a stranger. */
function readProject(path: string): string | undefined {
  try {
    return decodeURIComponent(path).replace(/^\/+/, "");
  } catch {
    return undefined;
  }
}
