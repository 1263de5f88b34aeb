import { act, render, renderHook, screen } from "@testing-library/react";
import { Text } from "react-native";
import { expect, test, vi } from "vitest";
import "../register-themes";
import { FloatingPanel, FloatingPanelPortalHost } from "./floating-panel-portal";
import { useAutocomplete } from "./use-autocomplete";

interface List {
  options: string[];
  query: string;
  isVisible?: boolean;
}

test("the best match is selected until an arrow key leads elsewhere, and again with another query", () => {
  const onSelectOption = vi.fn<(option: string) => void>();
  const first: List = { options: ["c", "b", "a"], query: "x" };
  const { result, rerender } = renderHook(
    (list: List) => useAutocomplete({ isVisible: true, ...list, onSelectOption }),
    { initialProps: first },
  );
  const preventDefault = vi.fn<() => void>();
  const press = (key: string) => {
    let isTaken = false;
    act(() => void (isTaken = result.current.onKeyPress({ key, preventDefault })));
    return isTaken;
  };
  const selected = () => result.current.selectedIndex;

  expect(selected()).toBe(2);
  // Matches that are found later leave the selection on the best one.
  rerender({ options: ["e", "d", "c", "b", "a"], query: "x" });
  expect(selected()).toBe(4);
  expect([press("ArrowUp"), press("ArrowUp")]).toEqual([true, true]);
  rerender({ options: ["5", "4", "3", "2", "1"], query: "x" });
  expect([selected(), press("Tab"), onSelectOption.mock.lastCall?.[0]]).toEqual([2, true, "3"]);
  rerender({ options: ["b", "a"], query: "xy" });
  expect([selected(), press("ArrowDown"), selected()]).toEqual([1, true, 0]);

  preventDefault.mockClear();
  expect(press("Escape")).toBe(false);
  rerender({ options: [], query: "xyz" });
  expect([selected(), press("Enter")]).toEqual([-1, false]);
  rerender({ options: ["a"], query: "xyz", isVisible: false });
  expect([selected(), press("Enter")]).toEqual([-1, false]);
  expect(preventDefault).not.toHaveBeenCalled();
});

const Screens = ({ names }: { names: string[] }) => (
  <>
    <FloatingPanel hostName="h">
      <Text>List</Text>
    </FloatingPanel>
    {names.map((name) => (
      <section key={name} aria-label={name}>
        <FloatingPanelPortalHost name="h" />
      </section>
    ))}
  </>
);

const place = () => screen.queryByText("List")?.closest("section")?.getAttribute("aria-label");

test("of two hosts with one name the later one has the panels, also when the earlier one goes", () => {
  const { rerender } = render(<Screens names={["first"]} />);
  expect(place()).toBe("first");
  rerender(<Screens names={["first", "second"]} />);
  expect(place()).toBe("second");
  rerender(<Screens names={["second"]} />);
  expect(place()).toBe("second");
  rerender(<Screens names={[]} />);
  expect(place()).toBeUndefined();
});
