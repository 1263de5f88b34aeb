/*
 * Renders one line of four letters with a faked layout size, and checks the spacing and the width
 * that its text ends up with.
 */
import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { measureViewsAs } from "../../../tests/fakes/measured-views";
import { TerminalGridView } from "./terminal-grid-view.native";

// The spacing is 7 - 7.2 = -0.2, and the text gets its four cells and one to spare: 5 * 7 = 35.
test("letters keep to their columns, and have room enough not to end in dots", async () => {
  // Ten letters are 72 wide, and a cell is 7.
  measureViewsAs({ width: 72, height: 16 });
  const state = { rows: 1, cols: 4, firstRow: 0, oldestRow: 0, newestRow: 0, cursor: { row: 0, col: 3 } };
  render(<TerminalGridView state={{ ...state, grid: [Array.from("word", (char) => ({ char }))] }} />);
  await vi.waitFor(() => {
    const { letterSpacing, width } = getComputedStyle(screen.getByText("word"));
    expect([parseFloat(letterSpacing), parseFloat(width)]).toEqual([expect.closeTo(-0.2), 5 * 7]);
  });
});
