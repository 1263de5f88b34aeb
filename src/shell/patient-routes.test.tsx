/*
 * Follows one route through a failed and a repeated load, with the bundler's files and the texts
 * under the test's control. The steps build on each other, because the module remembers which
 * files are incomplete.
 */
import { expect, test, vi } from "vitest";
import "@/ui/register-themes";
import { patientRoutes } from "./patient-routes";

const { screen, prepare } = vi.hoisted(() => ({
  screen: { default: () => null },
  prepare: vi.fn<() => Promise<void>>(async () => {}),
}));
vi.mock("./late-shell", () => ({ prepareLateScreens: prepare }));
vi.mock("expo-router/_ctx", () => {
  let isThere = false;
  // As the bundler gives a file: with what is in it, once that has come.
  const ctx = () => Object.assign(Promise.resolve(screen), isThere && { _result: screen });
  return { ctx: Object.assign(ctx, { come: () => (isThere = true) }) };
});

test("a screen that has come before its texts is not shown without them", async () => {
  // The code arrives but the texts fail. The promise still resolves, to another screen that goes
  // on trying.
  prepare.mockRejectedValueOnce(new Error("The host is away"));
  const first = await patientRoutes("late");
  expect(first).not.toBe(screen);
  // Reachable here because patientRoutes takes over the properties of the bundler's function.
  (patientRoutes as unknown as { come: () => void }).come();

  // The code is known by now, yet the file still counts as incomplete, so a promise is given and
  // the texts are asked for again.
  const second = patientRoutes("late");
  expect(second).toBeInstanceOf(Promise);
  expect(await second).toBe(screen);
  // With both there, the screen itself is returned, without a promise for React to wait on.
  expect(patientRoutes("late")).toBe(screen);
});
