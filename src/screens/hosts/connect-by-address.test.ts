/*
 * Tests the path from typed fields to a connection, and from a failed connection to the text that
 * is shown. The first half covers preparing an address, its errors and the round trip through a
 * single line. The second half runs errors through the copy builder and the formatter together.
 */
import { describe, expect, test } from "vitest";
import { DaemonConnectionTestError } from "@/host-runtime/clients/connection-probe";
import { buildConnectionFailureCopy, formatConnectionFailure } from "./connection-failure";
import { buildConnectionUriFromDraft, draftFromConnectionUri, prepareDirectConnection } from "./direct-connection";
import type { DirectConnectionLabels } from "./direct-connection-labels";

/**
 * Short markers instead of translations, so that an expectation shows which label was picked.
 */
const labels = {
  hostRequired: "host?",
  invalidPort: "port?",
  failedToConnect: (endpoint: string) => `no ${endpoint}`,
  noAdditionalDetails: (detail: string) => `only ${detail}`,
  details: (detail: string) => `details: ${detail}`,
  timedOut: "late",
  refused: "refused",
  hostNotFound: "unknown",
  tlsError: "tls",
  incompatible: "too old",
  unableToConnect: "unable",
} as DirectConnectionLabels;

/**
 * A valid starting point. Each case overrides just the fields that it is about.
 */
const draft = { host: "box", port: "6767", useTls: false, password: "" };

// Spaces around a host go, those in a password stay, and a bare IPv6 address gets brackets. A
// whole page address overrides the port and TLS of the draft: https without a port gives 443, not
// 6767.
test.each([
  [{ host: " box " }, { endpoint: "box:6767", useTls: false }],
  [
    { host: "::1", port: "65535" },
    { endpoint: "[::1]:65535", useTls: false },
  ],
  [
    { host: "[::1]", useTls: true },
    { endpoint: "[::1]:6767", useTls: true },
  ],
  [{ password: " a&b " }, { endpoint: "box:6767", useTls: false, password: " a&b " }],
  [{ host: "box:7000" }, { endpoint: "box:7000", useTls: false }],
  [{ host: "http://127.0.0.1:7000/" }, { endpoint: "127.0.0.1:7000", useTls: false }],
  [{ host: "https://box.example/open-project" }, { endpoint: "box.example:443", useTls: true }],
])("%o leads to %o", (change, connection) => {
  const { uri, ...prepared } = prepareDirectConnection({ ...draft, ...change }, labels);
  expect(prepared).toEqual(connection);
  // This address appears in failure messages, so it must not carry the password, not even in the
  // case that has one.
  expect(uri).not.toContain("password");
});

/**
 * Returns a function, because toThrow has to make the call itself to catch the error.
 */
const prepare = (change: object) => () => prepareDirectConnection({ ...draft, ...change }, labels);

test("a host without a name goes before its port, and a port is a whole number", () => {
  expect(prepare({ host: " ", port: "abc" })).toThrow("host?");
  for (const port of ["0", "65536", "12.5", "", "abc"]) expect(prepare({ port })).toThrow("port?");
});

test("an address in one line reads back as the fields that it was made from", () => {
  // The spaces, plus, percent and ampersand would be changed or cut off if the password were not
  // escaped.
  const typed = { host: "box", port: "1", useTls: true, password: "  p+%& " };
  expect(draftFromConnectionUri(buildConnectionUriFromDraft(typed, labels))).toEqual(typed);
});

describe("a failure says what happened and what the line has said", () => {
  const refused = { reason: "Incorrect password", lastError: null, authFailureReason: "incorrect_password" } as const;
  test.each([
    [
      new DaemonConnectionTestError("x", { reason: "Connection timed out", lastError: null }),
      "late",
      "Connection timed out",
    ],
    [
      new DaemonConnectionTestError("x", { reason: "transport closed", lastError: "Transport error" }),
      "unable",
      "only transport closed",
    ],
    [
      new DaemonConnectionTestError("x", { reason: "Transport error", lastError: "ECONNREFUSED" }),
      "refused",
      "Transport error — ECONNREFUSED",
    ],
    [new Error("Incompatible protocol version"), "too old", "Incompatible protocol version"],
    [new DaemonConnectionTestError("Incorrect password", refused), "Incorrect password", undefined],
    ["no error", "unable", undefined],
  ])("%s", (error, detail, raw) => {
    // Without a raw text there are two lines. That holds for a wrong password, where the raw text
    // equals the detail, and for a thrown value that is no Error.
    const lines = ["no box:1", detail, ...(raw ? [`details: ${raw}`] : [])];
    expect(formatConnectionFailure(buildConnectionFailureCopy({ endpoint: "box:1", error, labels }), labels)).toBe(
      lines.join("\n"),
    );
  });
});
