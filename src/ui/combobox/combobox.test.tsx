/*
 * Renders the combobox in a wide window and checks what typing, keys and clicks report to its
 * owner. The owner is a small wrapper that passes shared mocks and keeps the picker open, so its
 * state after a close can still be looked at.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { useRef } from "react";
import { Text, View, type HostInstance } from "react-native";
import { beforeEach, expect, test, vi } from "vitest";
import "../register-themes";
import { Combobox } from "./combobox";
import type { ComboboxProps } from "./combobox-props";

/**
 * Made once, since a new list would start the highlight anew.
 */
const options = ["main", "develop", "release"].map((id) => ({ id, label: id }));
const onSelect = vi.fn<(id: string) => void>();
const onOpenChange = vi.fn<(open: boolean) => void>();
const onSearchQueryChange = vi.fn<(text: string) => void>();
beforeEach(() => {
  // The tests compare whole lists of calls, so those of an earlier test must be gone.
  vi.clearAllMocks();
  // A wide window.
  vi.spyOn(document.documentElement, "clientWidth", "get").mockReturnValue(1024);
});

/** Its owner never closes it. */
function Picker(props: Partial<ComboboxProps>) {
  const anchorRef = useRef<HostInstance>(null);
  return (
    <View ref={anchorRef}>
      <Combobox
        open
        options={options}
        value="main"
        anchorRef={anchorRef}
        {...{ onSelect, onOpenChange, onSearchQueryChange }}
        {...props}
      />
    </View>
  );
}

const field = () => screen.getByRole<HTMLInputElement>("textbox");
const type = (value: string) => fireEvent.change(field(), { target: { value } });
const press = (key: string) => fireEvent.keyDown(field(), { key });
/** The way out for screen readers has no text. */
const rows = () => screen.getAllByRole("button").flatMap(({ textContent }) => textContent || []);

test("Enter chooses the highlighted row once, and the search starts anew", () => {
  render(<Picker allowCustomValue />);
  // The spaces show that the search is reported as typed, while the custom value is trimmed.
  type(" dev ");
  expect(rows()).toEqual(['Use "dev"', "develop"]);
  expect(field().ariaActiveDescendantElement?.textContent).toBe('Use "dev"');
  press("Enter");
  expect(onSelect.mock.calls).toEqual([["dev"]]);
  expect(onOpenChange.mock.calls).toEqual([[false]]);
  // The first empty text comes from the opening, the last from the closing.
  expect(onSearchQueryChange.mock.calls).toEqual([[""], [" dev "], [""]]);
  expect([field().value, rows()]).toEqual(["", ["main", "develop", "release"]]);
});

test("stays open with its search after a choice where it should", () => {
  render(<Picker keepOpenOnSelect />);
  // Leaves develop and release, with develop highlighted; the arrow then moves to release.
  type("e");
  press("ArrowDown");
  press("Enter");
  fireEvent.click(screen.getByRole("button", { name: "develop" }));
  expect(onSelect.mock.calls).toEqual([["release"], ["develop"]]);
  expect([onOpenChange.mock.calls, field().value]).toEqual([[], "e"]);
});

test("an arrow key draws two rows anew, a letter none that stays as it is", () => {
  const drawn: string[] = [];
  const renderOption: ComboboxProps["renderOption"] = ({ option }) => {
    drawn.push(option.id);
    return <Text>{option.label}</Text>;
  };
  render(<Picker renderOption={renderOption} />);
  const drawnBy = (action: () => void) => {
    // Emptied in place, because the row renderer goes on pushing to this same array.
    drawn.length = 0;
    action();
    return drawn;
  };
  // One row loses the highlight and one gains it; release is not drawn again.
  expect(drawnBy(() => press("ArrowDown"))).toEqual(["main", "develop"]);
  // The letter drops main, and develop stays highlighted, so neither remaining row changes.
  expect(drawnBy(() => type("e"))).toEqual([]);
});

test("under a body of the caller's own Enter chooses nothing", () => {
  render(
    <Picker header={{ title: "Models", search: { onChange: () => {} } }}>
      <Text>Own body</Text>
    </Picker>,
  );
  // The options are withheld under a body like this, so Enter finds no row, while Escape needs
  // none.
  press("Enter");
  press("Escape");
  expect([onSelect.mock.calls, onOpenChange.mock.calls]).toEqual([[], [[false]]]);
});
