import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/ui/register-themes";
import type { AssistantMessageItem } from "@/session/timeline/stream-item";
import { StreamItemBoundary } from "./stream-item-boundary";

const item: AssistantMessageItem = { kind: "assistant_message", id: "a", timestamp: new Date(0), text: "**plain**" };

function Drawn({ fails }: { fails: boolean }) {
  if (fails) throw new Error("too deep");
  return "drawn";
}

const draw = (phase: "streaming" | "complete", fails: boolean) => (
  <>
    <p>above</p>
    <StreamItemBoundary item={item} phase={phase}>
      <Drawn fails={fails} />
    </StreamItemBoundary>
  </>
);

test("what can't be drawn shows as plain text beside all else, and is tried again once it is whole", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const { rerender } = render(draw("streaming", true));
  expect(screen.getByText("**plain**")).toBeTruthy();
  expect(screen.getByText("above")).toBeTruthy();
  expect(log).toHaveBeenCalledWith("[Conversation] assistant_message a can't be drawn", expect.anything());
  rerender(draw("streaming", false));
  expect(screen.queryByText("drawn")).toBeNull();
  rerender(draw("complete", false));
  expect(screen.getByText("drawn")).toBeTruthy();
  log.mockRestore();
});
