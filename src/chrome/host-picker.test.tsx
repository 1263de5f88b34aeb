/*
 * Checks the host picker as it is rendered, and the plain functions that name hosts and their
 * connections. The component tests share a picker that is always open and one spy that hears every
 * callback. Connection hooks are mocked, so no host runtime is needed, and the machine's own host
 * is fixed as "1".
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { useRef } from "react";
import { View, type HostInstance } from "react-native";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { changeLanguage } from "@/i18n/i18n";
import "@/ui/register-themes";
import type { ActiveConnection } from "@/host-runtime/connection/connection-machine";
import { hasNamesake } from "@/host-runtime/hosts/host-names";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { HostPicker } from "./host-picker";
import {
  ADD_HOST_OPTION_ID,
  ALL_HOSTS_OPTION_ID,
  distinguishHost,
  formatActiveConnectionLabel,
} from "./host-picker-options";

vi.mock("@/host-runtime/use-host-runtime", () => ({
  useHostRuntimeConnectionStatus: () => "online",
  useHostRuntimeActiveConnection: () => null,
}));
// Not the first id on purpose: only with "1" as the local host does the list have to be reordered,
// to Host 1 before Host 0.
vi.mock("@/host-runtime/desktop-daemon/use-local-daemon-server-id", () => ({ useLocalDaemonServerId: () => "1" }));

/**
 * One spy for all callbacks, so that the order between a choice and the closing can be checked
 * too.
 */
const heard = vi.fn<(what: string, value?: unknown) => void>();
/**
 * Only the id and the label are filled in; the cast hides that the rest of a profile is absent.
 */
const hosts = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ serverId: `${index}`, label: `Host ${index}` }) as HostProfile);

/**
 * `open` is fixed, so the list stays although closing is reported. That lets one test click
 * several rows in turn.
 */
function Picker({ count }: { count: number }) {
  const anchorRef = useRef<HostInstance>(null);
  return (
    <HostPicker
      hosts={hosts(count)}
      value={ALL_HOSTS_OPTION_ID}
      onSelect={(id) => heard("select", id)}
      open
      onOpenChange={(open) => heard("open", open)}
      anchorRef={anchorRef}
      includeAllHost
      includeAddHost
      includeEnableBuiltInDaemon
      onAddHost={() => heard("add")}
      onEnableBuiltInDaemon={() => heard("enable")}
      onOpenHostSettings={(id) => heard("settings", id)}
      searchable
    >
      <View ref={anchorRef} />
    </HostPicker>
  );
}

beforeEach(() => {
  heard.mockClear();
  vi.spyOn(document.documentElement, "clientWidth", "get").mockReturnValue(1024); // a wide window
});

test("offers this machine's own host first, and tells each choice to whom it concerns", () => {
  render(<Picker count={2} />);
  const rows = screen.getAllByRole("button").map((row) => row.textContent);
  // The settings buttons hold an icon and no text, so filtering out empty strings leaves just the
  // rows.
  expect(rows.filter(Boolean)).toEqual(["All hosts", "Host 1", "Host 0", "Add host", "Enable built-in daemon"]);
  const names = ["All hosts", "Host 0", "Add host", "Enable built-in daemon", "Open Host 0 settings"];
  // Clearing before each click gives every name its own list of calls. A name given as a string
  // must match in full, so "Host 0" doesn't also find "Open Host 0 settings".
  const answers = names.map((name) => {
    heard.mockClear();
    fireEvent.click(screen.getByRole("button", { name }));
    return heard.mock.calls;
  });
  const closed = ["open", false];
  expect(answers).toEqual([
    [["select", ALL_HOSTS_OPTION_ID], closed],
    [["select", "0"], closed],
    [["add"], closed],
    [["enable"], closed],
    [["settings", "0"], closed],
  ]);
  expect(ADD_HOST_OPTION_ID.trim()).not.toBe(ADD_HOST_OPTION_ID); // as no server id can be
});

test("speaks the person's language, also when that changes while it is open", async () => {
  render(<Picker count={1} />);
  await act(() => changeLanguage("fr"));
  // Runs even when the expectation below fails, so later tests still find English names.
  onTestFinished(() => changeLanguage("en"));
  const rows = screen.getAllByRole("button").map((row) => row.textContent);
  expect(rows.filter(Boolean)).toEqual(["Tous les hôtes", "Host 0", "Ajouter un hôte", "Activer le daemon intégré"]);
});

// Pins the limit from both sides: 10 hosts are not more than 10, 11 are.
test("has a search field from eleven hosts on", () => {
  const { rerender } = render(<Picker count={10} />);
  expect(screen.queryByRole("textbox")).toBeNull();
  rerender(<Picker count={11} />);
  expect(screen.getByRole("textbox")).toBeTruthy();
});

test("tells hosts of one name apart by where they are, or by their ids", () => {
  // The first and third share the name "vm", so both count as ambiguous and "box" does not.
  const named = ["vm", "box", "vm"].map((label, index) => ({ serverId: `${index}`, label }));
  expect(named.map(({ serverId }) => hasNamesake(named, serverId))).toEqual([true, false, true]);
  // A direct connection tells hosts apart by endpoint; a relay, or no connection at all, leaves
  // the id.
  const told = (["directTcp", "relay"] as const).map((type) => distinguishHost("id", { type, endpoint: "there:7000" }));
  expect([...told, distinguishHost("id", null)]).toEqual(["there:7000", "id", "id"]);
});

// Only a closing `:443` or `:80` is dropped, so `box:8080` stays whole though it begins with the
// same digits as port 80.
test.each<[ActiveConnection["type"], string, string]>([
  ["directPipe", "\\\\.\\pipe\\ruvak", "Local"],
  ["directTcp", "box:8080", "box:8080"],
  ["relay", "relay.example:443", "relay.example"],
  ["remoteSsh", "me@box", "me@box"],
])("a %s to %s reads %s", (type, endpoint, label) => {
  expect(formatActiveConnectionLabel({ type, endpoint })).toBe(label);
});
