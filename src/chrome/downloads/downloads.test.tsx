import { act, render, renderHook, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import "@/ui/register-themes";
import type { DaemonClient } from "@/client/daemon-client";
import { createHostConnection } from "@/host-runtime/hosts/host-connection";
import { normalizeStoredHostProfile } from "@/host-runtime/hosts/host-profile";
import { sessionStore } from "@/session/session-store";
import { buildDownloadUrl, resolveDaemonDownloadTarget } from "./daemon-download-target";
import { formatEta, formatSpeed } from "./download-progress";
import { useDownloadStore, type DownloadRequest } from "./download-store";
import { DownloadToast } from "./download-toast";
import { useFileDownload } from "./use-file-download";

const relay = createHostConnection({ type: "relay", relayEndpoint: "relay.example:443", daemonPublicKeyB64: "key" });
const direct = createHostConnection({ type: "directTcp", endpoint: "attic:6767", useTls: true });
const profileOf = (...connections: object[]) => normalizeStoredHostProfile({ serverId: "one", connections })!;

const answer = { token: "a&b", fileName: null, mimeType: null, error: null };
const request = (changes: Partial<DownloadRequest> = {}): DownloadRequest => ({
  serverId: "one",
  scopeId: "workspace",
  fileName: "a.txt",
  path: "src/a.txt",
  daemonProfile: profileOf(relay, direct),
  requestFileDownloadToken: async () => answer,
  ...changes,
});
const start = (changes?: Partial<DownloadRequest>) =>
  act(() => useDownloadStore.getState().startDownload(request(changes)));

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(globalThis, "fetch").mockResolvedValue(new Response());
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("the browser gets the file from the first direct connection, and the toast goes by itself", async () => {
  const links: string[] = [];
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function click(this: HTMLAnchorElement) {
    links.push(this.href, this.download);
  });
  render(<DownloadToast />);
  await start();
  expect(links).toEqual(["https://attic:6767/api/files/download?token=a%26b", "a.txt"]);
  expect(screen.getByText("Download complete")).toBeTruthy();
  act(() => void vi.advanceTimersByTime(3000));
  expect(screen.queryByTestId("download-toast")).toBeNull();
});

test("a failure is told without the address that opens the file", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  render(<DownloadToast />);
  vi.mocked(fetch).mockRejectedValueOnce(new TypeError("Failed to fetch"));
  const failures: [Partial<DownloadRequest>, string][] = [
    [{ daemonProfile: profileOf(relay) }, "This host can't be reached for downloads right now"],
    [{ requestFileDownloadToken: async () => ({ ...answer, error: "Gone" }) }, "Gone"],
    [
      { requestFileDownloadToken: () => Promise.reject(new Error("No answer from http://attic/?token=secret now")) },
      "No answer from [address] now",
    ],
    [{}, "This host can't be reached for downloads right now"],
  ];
  for (const [changes, message] of failures) {
    await start(changes);
    expect(screen.getByText(message)).toBeTruthy();
    act(() => void vi.advanceTimersByTime(4000));
  }
  expect(JSON.stringify(warn.mock.calls)).not.toContain("secret");
});

test("the toast shows the latest download, and the one before it when that is dismissed", async () => {
  const { getState, setState } = useDownloadStore;
  setState({ downloads: new Map(), activeDownloadId: null });
  const never = { requestFileDownloadToken: () => new Promise<never>(() => {}) };
  for (const fileName of ["first", "second"]) {
    void getState().startDownload(request({ ...never, fileName }));
    vi.advanceTimersByTime(1);
  }
  const [first, second] = [...getState().downloads.keys()];
  expect(getState().activeDownloadId).toBe(second);
  getState().completeDownload(second!);
  const before = getState().downloads;
  getState().updateProgress(second!, { percent: 1, bytesWritten: 1, totalBytes: 1, speed: 1, eta: 0 });
  expect(getState().downloads).toBe(before);
  getState().dismissAllCompleted();
  expect([...getState().downloads.keys(), getState().activeDownloadId]).toEqual([first, first]);
});

test("speeds and times are short, and credentials stay out of the base address", () => {
  expect([512, 1536, 3 * 1024 ** 2].map(formatSpeed)).toEqual(["512 B/s", "1.5 KB/s", "3.0 MB/s"]);
  expect([0.4, 42.4, 59.6, 119.7, 125].map(formatEta)).toEqual(["< 1s", "42s", "1m 0s", "2m 0s", "2m 5s"]);
  const connection = { ...direct, endpoint: "me:p%40ss@attic:1", useTls: false };
  const target = resolveDaemonDownloadTarget({ connections: [connection] });
  expect(target).toMatchObject({ baseUrl: "http://attic:1", authHeader: `Basic ${btoa("me:p@ss")}` });
  const url = buildDownloadUrl(target.baseUrl!, "t", target.authCredentials);
  expect(url).toBe("http://me:p%40ss@attic:1/api/files/download?token=t");
});

test("a file of a workspace is asked for below its root, and without a workspace there is none", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const requestDownloadToken = vi.fn<DaemonClient["requestDownloadToken"]>().mockRejectedValue(new Error("Gone"));
  sessionStore.getState().initializeSession("one", { requestDownloadToken } as unknown as DaemonClient);
  render(<DownloadToast />);
  const { result, rerender } = renderHook(({ workspaceRoot }) => useFileDownload({ serverId: "one", workspaceRoot }), {
    initialProps: { workspaceRoot: " " },
  });
  const download = () => act(async () => result.current({ fileName: "a.txt", path: "src/a.txt" }));
  await download();
  expect(requestDownloadToken).not.toHaveBeenCalled();
  rerender({ workspaceRoot: "/w" });
  await download();
  expect(requestDownloadToken).toHaveBeenCalledExactlyOnceWith("/w", "src/a.txt");
  expect(screen.getByText("Gone")).toBeTruthy();
});
