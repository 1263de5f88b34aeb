/*
 * Tests that a row's open state outlasts its unmounting, and that a row within a row keeps a state
 * of its own. The state is drawn as a button's text, so `read` gives the states in the order of
 * the rows.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { InnerRowMemory, RowMemoryProvider, useRememberedOpen, type RowMemory } from "./row-memory";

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
  // The second click closes the row again: a chosen false must hold against a setting of true,
  // unlike no choice.
  fireEvent.click(screen.getAllByRole("button")[0]!);
  rerender(draw(true));
  expect(read()).toEqual(["false", "true"]);
  // Without rows, both components unmount and lose their state; only the map can bring back the
  // choice.
  rerender(draw(true, []));
  rerender(draw(true));
  expect(read()).toEqual(["false", "true"]);
});

test("to open a group does not open the first row in it, which has the same id", () => {
  render(
    <RowMemoryProvider memory={new Map()} rowId="first">
      <Group />
    </RowMemoryProvider>,
  );
  fireEvent.click(screen.getByRole("button"));
  expect(read()).toEqual(["open", "false"]);
});

/**
 * The inner row mounts after the group has stored true under "first:". It reads "first/first:",
 * finds nothing and stays closed.
 */
function Group() {
  const [isOpen, setOpen] = useRememberedOpen(false);
  if (!isOpen) return <button onClick={() => setOpen(true)}>closed</button>;
  return (
    <>
      <button>open</button>
      <InnerRowMemory rowId="first">
        <Row isOpenByItself={false} />
      </InnerRowMemory>
    </>
  );
}
