import { realpath } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { watch, type FSWatcher } from "chokidar";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import type { PluginCatalogEntry, PluginStatus } from "../../../src/protocol/plugin-records.ts";
import { BundleError, makeBundle } from "./make-bundle.ts";
import { manifestName, readManifest, type PluginManifest } from "./manifest.ts";
import { PluginLog } from "./plugin-log.ts";
import { PluginProcess, type PluginProcessEvents } from "./plugin-process.ts";

/** Editors write a file in several steps. */
const pause = 60;
const neverWatched = /[\\/](\.git|node_modules)$/;

export interface PluginDeps extends Omit<PluginProcessEvents, "log" | "broke"> {
  /** The folder of the plugin's settings. */
  settings: string;
  /** It runs, or has stopped, or runs with other code. */
  changed: () => void;
}

/** One plugin of this host, which runs or not. While it runs, it is loaded anew whenever one of its files changes. */
export class Plugin {
  readonly id: string;
  readonly path: string;
  readonly log = new PluginLog();
  readonly #deps: PluginDeps;
  readonly #oneAfterAnother = createSerialQueue();
  /** The path without links, since that is what files are reported by. */
  #folder: string;
  #isWanted = false;
  #status: PluginStatus = "disabled";
  #error: string | undefined;
  #manifest: PluginManifest | undefined;
  #clientBundle = "";
  /** What the client's code was made of. */
  #clientFiles: readonly string[] = [];
  #process: PluginProcess | undefined;
  #watcher: FSWatcher | undefined;
  #changedFiles = new Set<string>();

  constructor(id: string, path: string, deps: PluginDeps) {
    this.id = id;
    this.path = path;
    this.#folder = path;
    this.#deps = deps;
  }

  get status(): PluginStatus {
    return this.#status;
  }

  get error(): string | undefined {
    return this.#error;
  }

  /** As far as it has been read. */
  get manifest(): PluginManifest | undefined {
    return this.#manifest;
  }

  /** What the app gets of it; nothing while it does not run. */
  get catalogEntry(): PluginCatalogEntry | undefined {
    if (this.#status !== "running") return undefined;
    return { id: this.id, clientBundle: this.#clientBundle, requirements: this.#manifest?.requirements };
  }

  /** Resolves when nothing is under way with it. */
  get settled(): Promise<void> {
    return this.#oneAfterAnother(async () => {});
  }

  /** Starts or stops it, unless that has been said already. */
  switch(isOn: boolean): void {
    if (this.#isWanted === isOn) return;
    this.#isWanted = isOn;
    void (isOn ? this.load() : this.#stop());
  }

  /** Loads it, also when it runs already. Its status says whether that succeeded. */
  load(): Promise<void> {
    return this.#oneAfterAnother(async () => {
      if (!this.#isWanted) return;
      this.#folder = await realpath(this.path).catch(() => this.path);
      this.#watch();
      await this.#load(true);
    });
  }

  #stop(): Promise<void> {
    return this.#oneAfterAnother(async () => {
      this.#become("disabled");
      const watcher = this.#watcher;
      this.#watcher = undefined;
      await Promise.all([watcher?.close(), this.#endProcess()]);
    });
  }

  async call(method: string, input: unknown): Promise<unknown> {
    await this.settled; // It may be starting anew.
    if (!this.#process) throw new Error(`The plugin ${this.id} is not running on its host.`);
    return this.#process.call(method, input);
  }

  #become(status: PluginStatus, error?: string): void {
    this.#status = status;
    this.#error = error;
    this.#deps.changed();
  }

  async #load(startsProcess: boolean): Promise<void> {
    try {
      const { client, host, ...manifest } = await readManifest(this.#folder);
      if (manifest.id !== this.id) throw new Error(`Its ${manifestName} has another id: ${manifest.id}`);
      this.#manifest = manifest;
      const bundle = client ? await makeBundle(this.#folder, client) : { code: "", files: [] };
      this.#clientFiles = bundle.files;
      if (startsProcess) await this.#startProcess(host);
      this.#clientBundle = bundle.code;
      this.#become("running");
    } catch (error) {
      if (error instanceof BundleError) this.#clientFiles = error.files;
      await this.#endProcess();
      this.#become("failed", toErrorMessage(error));
    }
  }

  async #startProcess(file: string | undefined): Promise<void> {
    await this.#endProcess();
    if (!file) return;
    const { log } = this;
    const started = new PluginProcess(
      { folder: this.#folder, file, settings: this.#deps.settings },
      {
        ...this.#deps,
        log,
        broke: (reason) => {
          if (this.#process !== started || this.#status !== "running") return;
          this.#process = undefined;
          this.#become("failed", reason);
        },
      },
    );
    this.#process = started;
    await started.whenReady();
  }

  async #endProcess(): Promise<void> {
    const ending = this.#process;
    this.#process = undefined;
    await ending?.end();
  }

  #watch(): void {
    this.#watcher ??= watch(this.#folder, { ignoreInitial: true, ignored: neverWatched })
      .on("all", (_event, path) => this.#noteChange(path))
      .on("error", (error) => console.warn(`[Plugins] ${this.id} can't be watched: ${toErrorMessage(error)}`));
  }

  #noteChange(path: string): void {
    const isUsed =
      path === join(this.#folder, manifestName) ||
      this.#clientFiles.includes(path) ||
      this.#process?.files.has(path) === true;
    // A failed plugin may have lacked any file, so each change counts.
    if (!isUsed && this.#status !== "failed") return;
    const isUnderWay = this.#changedFiles.size > 0;
    this.#changedFiles.add(path);
    if (isUnderWay) return;
    void this.#oneAfterAnother(async () => {
      await sleep(pause);
      const changed = [...this.#changedFiles];
      this.#changedFiles.clear();
      if (!this.#watcher) return;
      const isClientOnly = changed.every(
        (file) => this.#clientFiles.includes(file) && this.#process?.files.has(file) !== true,
      );
      await this.#load(!isClientOnly || this.#status === "failed");
    });
  }
}
