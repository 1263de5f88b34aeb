import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { ReturningServices } from "./returning-services.ts";

let home: string;
beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  onTestFinished(async () => {
    warn.mockRestore();
    vi.useRealTimers();
    await rm(home, { recursive: true });
  });
});

/** As a new daemon. The one before it has been killed, unless it was closed. */
function start() {
  vi.clearAllTimers();
  const services = new ReturningServices(home);
  const stops = new Map<string, () => void>();
  const run = (name: string) => void stops.set(name, services.add({ workspaceId: "w", name }));
  void services.bringBack(async ({ name }) => run(name));
  return { services, run, stop: (name: string) => stops.get(name)!(), running: () => [...stops.keys()] };
}

async function passMinute() {
  await vi.waitFor(() => expect(vi.getTimerCount()).toBeGreaterThan(0));
  vi.advanceTimersByTime(60_000);
}

const expectNoted = (...names: string[]) =>
  vi.waitFor(async () => {
    const noted = JSON.parse(await readFile(join(home, "returning-services.json"), "utf8")) as { name: string }[];
    expect(noted.map(({ name }) => name)).toEqual(names);
  });

test("services come back after a breakdown, but for the one that makes the daemon break down", async () => {
  const first = start();
  for (const name of ["page", "deadly", "api", "stopped"]) first.run(name);
  await passMinute();
  first.stop("stopped");
  first.run("new");
  await expectNoted("page", "deadly", "api");

  const second = start();
  await vi.waitFor(() => expect(second.running()).toEqual(["page", "deadly", "api"]));

  const third = start();
  await passMinute();
  await vi.waitFor(() => expect(third.running()).toEqual(["page"]));
  await passMinute();
  await vi.waitFor(() => expect(third.running()).toEqual(["page", "deadly"]));

  const fourth = start();
  await vi.waitFor(() => expect(fourth.running()).toEqual(["page"]));
  await passMinute();
  await vi.waitFor(() => expect(fourth.running()).toEqual(["page", "api"]));
  await passMinute();
  await expectNoted("page", "api");
});

test("while services wait for their turn, nothing is lost, and a person may be faster", async () => {
  const first = start();
  for (const name of ["page", "api"]) first.run(name);
  await passMinute();
  await expectNoted("page", "api");
  const second = start();
  await vi.waitFor(() => expect(second.running()).toHaveLength(2));
  for (let breakdown = 0; breakdown < 3; breakdown += 1) {
    start();
    await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  }
  const last = start();
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  last.run("page");
  last.stop("page");
  await expectNoted("api");
  await passMinute();
  await passMinute();
  await vi.waitFor(() => expect(last.running()).toEqual(["page", "api"]));
});

test.each([
  ["are all to come back", true, ["old", "new"]],
  ["are to stay down", false, []],
])("when the daemon ends and its services %s, nothing is noted after that", async (_name, doReturn, expected) => {
  const { services, run, stop } = start();
  run("old");
  await passMinute();
  await expectNoted("old");
  run("new");
  await services.close(doReturn);
  for (const name of ["old", "new"]) stop(name);
  const next = start();
  await expectNoted(...expected);
  await vi.waitFor(() => expect(next.running()).toEqual(expected));
});
