/*
 * Renders the selection sheet with one skill and presses the space bar on its row, before and
 * after the switch for all skills is turned on.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { FakeApp } from "../../../../../tests/fakes/app";
import { SkillSelectionSheet } from "./skill-selection-sheet";

test("the space bar chooses a skill, unless all of them are chosen", async () => {
  const props = { visible: true, available: ["review"], isSaving: false, onSave: () => Promise.reject(), onClose() {} };
  render(<SkillSelectionSheet {...props} selection={{ mode: "custom", skills: [] }} />, { wrapper: FakeApp });
  const skill = await screen.findByRole("checkbox", { name: "review" });
  const press = () => {
    fireEvent.keyDown(skill, { key: " " });
    return skill.getAttribute("aria-checked");
  };
  // The choice starts empty, so the first press adds "review" and the second takes it out again.
  expect([press(), press()]).toEqual(["true", "false"]);
  fireEvent.click(screen.getByRole("switch"));
  // Mode "all" shows the row as checked and gives it no key handler, so the press changes nothing.
  expect(press()).toBe("true");
});
