/*
 * Renders the rail with sixty prompts and checks that turning the wheel also moves the choice
 * under a resting pointer.
 */
import { createEvent, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { createStore } from "zustand/vanilla";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { ChatOutlineRail } from "./chat-outline-rail";

test("after a turn of the wheel, a press leads to the prompt that is under the pointer by now", () => {
  const jump = vi.fn<(seq: number) => void>();
  const prompts = Array.from({ length: 60 }, (_, seq) => ({ seq, preview: `${seq}`, timestamp: "" }));
  const reading = createStore<{ seq: number | null }>(() => ({ seq: null }));
  render(<ChatOutlineRail prompts={prompts} reading={reading} onJumpToPrompt={jump} />);
  const rail = screen.getByRole("slider");
  fireEvent.mouseMove(rail, { clientY: 55 });
  // The wheel's events of these tests know no place.
  fireEvent(rail, Object.assign(createEvent.wheel(rail, { deltaY: -1 }), { clientY: 55 }));
  fireEvent.click(rail);
  // With no reading place the window starts at 20, so 55 pixels down is prompt 25. The wheel moves
  // the window to 17, and the same place is now 22.
  expect(jump).toHaveBeenCalledExactlyOnceWith(22);
});
