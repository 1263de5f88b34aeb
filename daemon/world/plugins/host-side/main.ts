/*
 * Loads one plugin's code, runs its setup function with the host object, and then carries messages
 * between it and the daemon. Calls from the daemon go to the answers the plugin has registered;
 * requests of the plugin wait under a number until the daemon's answer with that number arrives.
 * The hooks must be in place before the plugin is imported.
 */
import { registerHooks } from "node:module";
import { join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { isRecord } from "../../../../src/base/is-record.ts";
import { toErrorMessage } from "../../../../src/base/error-message.ts";
import type { HostSideOrder, HostSideReport, HostSideStart } from "./messages.ts";
import { createPluginHost } from "./plugin-host.ts";

// The process in which the host side of one plugin runs. What it prints is the plugin's log.

const { folder, file, settings } = JSON.parse(process.argv[2]!) as HostSideStart;
const tell = (report: HostSideReport) => process.send?.(report);
process.on("disconnect", () => process.exit()); // The daemon is gone.

/**
 * These two names lead to the daemon's own copies, wherever the plugin lies and whatever it has
 * installed.
 */
const modules = new Map([
  ["@ravaviva/plugin", import.meta.resolve("../../../../src/protocol/plugin-sdk.ts")],
  ["zod", import.meta.resolve("zod")],
]);
/**
 * The slash at the end matters: without it, `/plugins/one` would also match files in
 * `/plugins/one-more`.
 */
const ownFiles = pathToFileURL(join(folder, "/")).href;
registerHooks({
  resolve(specifier, context, next) {
    const url = modules.get(specifier);
    return url ? { url, shortCircuit: true } : next(specifier, context);
  },
  load(url, context, next) {
    // Told before loading, so that a file that can't be loaded is known too.
    if (url.startsWith(ownFiles)) tell({ kind: "read", file: fileURLToPath(url) });
    return next(url, context);
  },
});

let lastRequest = 0;
const requests = new Map<number, PromiseWithResolvers<unknown>>();
const { host, answer } = createPluginHost({
  settings,
  tell,
  ask(request) {
    const id = ++lastRequest;
    const answered = Promise.withResolvers<unknown>();
    requests.set(id, answered);
    tell({ kind: "request", id, request });
    return answered.promise;
  },
});

// Listens before the setup runs, because that may already wait for an answer, for example to
// `listWorkspaces`.
process.on("message", (order: HostSideOrder) => {
  const { id } = order;
  if (order.kind === "call") {
    answer(order.method, order.input)
      .then((output) => tell({ kind: "answered", id, output })) // Fails for what can't be sent.
      .catch((error: unknown) => tell({ kind: "refused", id, error: toErrorMessage(error) }));
  } else {
    if (order.error === undefined) requests.get(id)?.resolve(order.value);
    else requests.get(id)?.reject(new Error(order.error));
    // Each request is settled once; an answer with an unknown number does nothing.
    requests.delete(id);
  }
});

try {
  const exported: unknown = await import(pathToFileURL(join(folder, file)).href);
  const setUp = isRecord(exported) ? exported["default"] : undefined;
  if (typeof setUp !== "function") throw new Error(`${file} must export a function as its default.`);
  await setUp(host);
  tell({ kind: "ready" });
} catch (error) {
  console.error(error);
  tell({ kind: "failed", error: toErrorMessage(error) });
}
