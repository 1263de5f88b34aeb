/*
 * Checks the redaction of reports against a table of inputs and expected texts: known values of
 * hosts, links, query parameters, JSON, environment variables and headers. "tokens used: 12" is
 * the counterexample that must come through untouched.
 */
import { expect, test } from "vitest";
import { createHostConnection } from "./hosts/host-connection";
import { defaultLifecycle, type HostProfile } from "./hosts/host-profile";
import { redactAppDiagnosticReport } from "./redact-app-diagnostic-report";

const connection = createHostConnection({ type: "directTcp", endpoint: "10.0.0.7:6767" });
/**
 * Cast because several fields are missing; the redaction reads just the password and the
 * connections.
 */
const host = {
  serverId: "s",
  label: "Box",
  password: "hunter2",
  connections: [connection],
  lifecycle: defaultLifecycle(),
} as unknown as HostProfile;

// In the last row one password begins with the other. Masking "hunter2" first would turn
// "hunter2024!" into "[redacted]024!", so the longer one has to go first.
test.each([
  ["said hunter2 to 10.0.0.7:6767", "said [redacted] to [redacted]"],
  ["open RUVAK://pair#offer=abc now", "open ruvak://[redacted] now"],
  ["GET /ws?token=abc&page=2", "GET /ws?token=[redacted]&page=2"],
  [`password: "two words", user: me`, "password: [redacted], user: me"],
  [`{"accessToken":"abc","a":1}`, `{"accessToken":[redacted],"a":1}`],
  [String.raw`{"body":"{\"token\":\"abc\"}"}`, String.raw`{"body":"{\"token\":[redacted]}"}`],
  ["OPENAI_API_KEY=abc next", "OPENAI_API_KEY=[redacted] next"],
  ["Authorization: Bearer abc.def\nnext", "Authorization: [redacted]\nnext"],
  ["tokens used: 12", "tokens used: 12"],
  ["said hunter2024! and hunter2", "said [redacted] and [redacted]"],
])("%s", (text, result) =>
  expect(redactAppDiagnosticReport(text, [host, { ...host, password: "hunter2024!" }])).toBe(result),
);
