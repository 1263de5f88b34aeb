import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { RowMemoryProvider, useRememberedOpen, type RowMemory } from "./row-memory";

function Row({ isOpenByItself }: { isOpenByItself: boolean }) {
  const [isOpen, setOpen] = useRememberedOpen(isOpenByItself);
  return <button onClick={() => setOpen(!isOpen)}>{String(isOpen)}</button>;
}

const read = () => screen.queryAllByRole("button").map(({ textContent }) => textContent);

test("what nobody has touched follows the setting; the rest stays, also when the row comes back", () => {
  const memory: RowMemory = new Map();
  const draw = (isOpenByItself: boolean, rows = ["touched", "other"]) =>
    rows.map((rowId) => (
      <RowMemoryProvider key={rowId} memory={memory} rowId={rowId}>
        <Row isOpenByItself={isOpenByItself} />
      </RowMemoryProvider>
    ));
  const { rerender } = render(draw(false));
  fireEvent.click(screen.getAllByRole("button")[0]!);
  fireEvent.click(screen.getAllByRole("button")[0]!);
  rerender(draw(true));
  expect(read()).toEqual(["false", "true"]);
  rerender(draw(true, []));
  rerender(draw(true));
  expect(read()).toEqual(["false", "true"]);
});
