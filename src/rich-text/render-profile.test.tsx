/*
 * Renders two parts under one id and records their reasons, first with profiling refused and then
 * with it granted by the address.
 */
import { render } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { recordRenderProfileReasons, RenderProfile } from "./render-profile";

afterEach(() => {
  vi.unstubAllGlobals();
});

/**
 * The prefix catches the reset function too, so a refused run must leave nothing but the stubbed
 * flag.
 */
const profile = () => Object.entries(globalThis).filter(([name]) => name.startsWith("__RUVAK_RE"));

function use() {
  render(
    <>
      <RenderProfile id="Deck">one</RenderProfile>
      <RenderProfile id="Deck">two</RenderProfile>
    </>,
  );
  recordRenderProfileReasons("Deck", ["toast", "toast"]);
}

test("records only when it is switched on", () => {
  // Neither wish counts: the flag has to be exactly `true`, and the address exactly `1`.
  vi.stubGlobal("__RUVAK_RENDER_PROFILE_ENABLED__", 1);
  vi.stubGlobal("location", { search: "?renderProfile=true" });
  use();
  expect(profile()).toEqual([["__RUVAK_RENDER_PROFILE_ENABLED__", 1]]);

  vi.stubGlobal("location", { search: "?renderProfile=1" });
  use();
  const recorded = Object.fromEntries(profile());
  expect(recorded["__RUVAK_RENDER_PROFILE__"]).toMatchObject([
    { id: "Deck", phase: "mount" },
    { id: "Deck", phase: "mount" },
  ]);
  expect(recorded["__RUVAK_RENDER_PROFILE_REASONS__"]).toEqual({ Deck: { toast: 2 } });
  recorded["__RUVAK_RESET_RENDER_PROFILE__"]();
  // Resetting puts a new array in place, so the globals are read again; `recorded` still holds the
  // old one.
  expect(Object.fromEntries(profile())["__RUVAK_RENDER_PROFILE__"]).toEqual([]);
});
