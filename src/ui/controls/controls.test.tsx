/*
 * Renders controls into a page's DOM and checks them from outside, by role, accessible name, ARIA
 * attributes, computed style and the calls that reach mocks. The theme import is there for its
 * effect and stands before the controls, since their modules build themed style sheets while they
 * load. The controls that take a value get a fixed one here, so a press can only show up as a call
 * and not as a new look.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { createRef } from "react";
import { Pressable, Text, View } from "react-native";
import { expect, test, vi } from "vitest";
import "../register-themes";
import type { EditingTextInputHandle } from "../text-input/editing-text-input-props";
import { darkTheme, lightTheme } from "../theme/themes";
import { Alert } from "./alert";
import { Button } from "./button";
import { Field } from "./field";
import { FormTextInput } from "./form-text-input";
import { inlineDynamicStyle } from "./inline-dynamic-style";
import { SegmentedControl } from "./segmented-control";
import { Switch } from "./switch";

test("a loading button keeps its label and cannot be pressed", () => {
  const onPress = vi.fn<() => void>();
  render(
    <Button loading leftIcon={(color: string) => <Text>{color}</Text>} onPress={onPress}>
      Save
    </Button>,
  );
  const button = screen.getByRole("button", { name: "Save" });
  fireEvent.click(button);
  expect(onPress).not.toHaveBeenCalled();
  expect(button.getAttribute("aria-busy")).toBe("true");
  // With `hidden` the query also counts elements kept out of the accessibility tree, so the
  // spinner is found whether or not it is exposed.
  expect(screen.getByRole("progressbar", { hidden: true })).toBeTruthy();
  // The icon writes the colour it is given as text, so this looks for an icon drawn in the light
  // theme's foreground and expects none while loading.
  expect(screen.queryByText(lightTheme.colors.foreground)).toBeNull();
});

test("a switch asks for the other value, and its press stays its own", () => {
  const [onRow, onValueChange] = [vi.fn<() => void>(), vi.fn<(value: boolean) => void>()];
  render(
    <Pressable onPress={onRow}>
      <Switch value={false} onValueChange={onValueChange} accessibilityLabel="Sound" />
      <Switch value disabled onValueChange={onValueChange} accessibilityLabel="Light" />
    </Pressable>,
  );
  const sound = screen.getByRole("switch", { name: "Sound" });
  fireEvent.click(sound);
  fireEvent.keyDown(sound, { key: " " });
  fireEvent.keyDown(screen.getByRole("switch", { name: "Light" }), { key: " " });
  // One call comes from the click and one from the space bar. Both ask for true, because the value
  // given stays false in between. The disabled switch is on, so a call from it would have added a
  // false.
  expect(onValueChange.mock.calls).toEqual([[true], [true]]);
  expect(sound.getAttribute("aria-checked")).toBe("false");
  // The switches lie inside the row's Pressable, so a click that bubbled up would be counted here.
  expect(onRow).not.toHaveBeenCalled();
});

test("a segmented control asks for another option only, and its icons have names", () => {
  const onValueChange = vi.fn<(value: string) => void>();
  const options = [
    { value: "preview", label: "Preview" },
    { value: "source", label: "Source" },
    { value: "blame", label: "Blame", disabled: true },
  ];
  render(<SegmentedControl hideLabels options={options} value="preview" onValueChange={onValueChange} />);
  const segments = screen.getAllByRole("button");
  for (const segment of segments) fireEvent.click(segment);
  // Of the three clicks, the one on "preview" meets the current value and the one on "blame" a
  // disabled segment, which leaves "source".
  expect(onValueChange.mock.calls).toEqual([["source"]]);
  expect(segments.map((segment) => segment.getAttribute("aria-pressed"))).toEqual(["true", "false", "false"]);
  // No label is drawn here, so the name can come only from the segment's aria-label.
  expect(screen.getByRole("button", { name: "Source" })).toBe(segments[1]);
});

test("one style reaches both the frame of a field and its text", () => {
  const handle = createRef<EditingTextInputHandle>();
  // The style is a nested list with a null in it, so flattening is tested along with the split.
  render(
    <FormTextInput
      ref={handle}
      initialValue="Ada"
      testID="field"
      style={[{ minWidth: 180, color: "red" }, [{ fontFamily: "monospace" }, null]]}
    />,
  );
  const field = screen.getByTestId("field");
  // The testID goes on to the inner input, which makes the frame its parent.
  const frame = field.parentElement!;
  // The 44px is not in the style passed above: it shows that the frame keeps its own geometry
  // beside the caller's minWidth.
  expect(getComputedStyle(frame)).toMatchObject({ minWidth: "180px", minHeight: "44px" });
  expect(getComputedStyle(field).fontFamily).toBe("monospace");
  expect(getComputedStyle(field).minWidth).not.toBe("180px");

  // Read anew at each call, as the frame changes its border with the focus.
  const edge = () => getComputedStyle(frame).borderTopColor;
  const atRest = edge();
  fireEvent.focus(field);
  expect(edge()).not.toBe(atRest);
  fireEvent.blur(field);
  expect(edge()).toBe(atRest);
  // The caller's ref has to work although the component keeps a ref of its own on the same input.
  expect(handle.current?.getText()).toBe("Ada");
});

/**
 * Gives one entry for each direct child, so a text element drawn for an empty description would
 * appear as "" and fail the comparison.
 */
function textsIn(testID: string) {
  return [...screen.getByTestId(testID).children].map((part) => part.textContent);
}

/**
 * Both renders use the same tree, so React updates the input in place and the element found before
 * the error can be asked again after it.
 */
const portField = (error: object) => (
  <Field label="Port" {...error}>
    <FormTextInput />
  </Field>
);

test("a field tells a screen reader its name, and what is wrong with its text", () => {
  const { rerender } = render(portField({}));
  const input = screen.getByRole("textbox", { name: "Port" });
  expect(input.getAttribute("aria-invalid")).toBeNull();
  rerender(portField({ error: "There is no such port." }));
  expect(input.getAttribute("aria-invalid")).toBe("true");
  expect(document.getElementById(input.getAttribute("aria-describedby")!)).toBe(screen.getByRole("alert"));
});

test("an alert says each thing once, beside its icon", () => {
  render(
    <>
      <Alert testID="both" variant="error" title="Lost" description="The host is gone." />
      <Alert testID="alone" variant="error" description="Only this." />
      <Alert testID="title" title="Only a title" description="" />
    </>,
  );
  expect(textsIn("both")).toEqual(["Lost", "The host is gone."]);
  expect(textsIn("alone")).toEqual(["Only this."]);
  expect(textsIn("title")).toEqual(["Only a title"]);
});

test("a style worked out while drawing goes to the element, custom properties too", () => {
  const style = { top: 12, "--glow": "3px" };
  render(<View testID="box" style={[{ backgroundColor: darkTheme.colors.accent }, inlineDynamicStyle(style)]} />);
  const box = screen.getByTestId("box");
  expect(box.style.top).toBe("12px");
  expect(box.style.getPropertyValue("--glow")).toBe("3px");
  // The runtime's own style element must hold no rule for the property: the value belongs on the
  // element alone.
  expect(document.getElementById("unistyles-web")?.textContent).not.toContain("glow");
});
