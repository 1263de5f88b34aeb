/*
 * Checks that a creation cut off by a lost connection goes on over the host's next one, and that
 * one without an answer ends when its signal is aborted. Two fake connections play the ways to a
 * single host.
 */
import { expect, test } from "vitest";
import { createConnectedClient } from "../../../../tests/fakes/daemon-line";
import { sessionStore } from "@/session/session-store";
import { createWorkspaceOnHost } from "./create-on-host";

const { initializeSession, updateSessionClient } = sessionStore.getState();
/**
 * Without `creationLifecycle` a lost creation is not repeated: the connection error would be
 * thrown at once.
 */
const connect = () => createConnectedClient({}, { ownedSubscriptions: true, creationLifecycle: true });
const source = { kind: "directory", path: "/w" } as const;

test("a workspace that is being made while the host moves to another connection is asked for there, until given up", async () => {
  const [wifi, relay] = [connect(), connect()];
  initializeSession("s", null);
  updateSessionClient("s", wifi.client, 1);
  const person = new AbortController();
  const create = (idempotencyKey: string) =>
    createWorkspaceOnHost("s", wifi.client, { idempotencyKey, source, signal: person.signal });
  const [made, givenUp] = [create("k"), create("other")];

  wifi.line.drop();
  await wifi.client.close();
  relay.line.answer("workspace.create.response", { workspace: null, setupTerminalId: null, error: "Full" });
  const answer = relay.line.onRequest;
  // Only "k" gets an answer; "other" stays open so that it can be given up below.
  relay.line.onRequest = (request) => request.idempotencyKey === "k" && answer(request);
  // Announced last, so the answers are in place before the waiting creations resume.
  updateSessionClient("s", relay.client, 2);
  await expect(made).resolves.toMatchObject({ error: "Full" });

  person.abort(new Error("Never mind"));
  await expect(givenUp).rejects.toThrow("Never mind");
});
