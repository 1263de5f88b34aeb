/*
 * Renders rows into a DOM and checks what a user would meet there: the lines between the rows of a
 * card, the alerts, and a select whose value is not among its options.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "../register-themes";
import { SettingsCard } from "./settings-card";
import { SettingsRow } from "./settings-row";
import { SettingsSelect } from "./settings-select";

test("a row left out of a card leaves neither a gap nor a line", () => {
  render(
    <SettingsCard testID="card">
      <SettingsRow label="First" error="" />
      {null}
      <SettingsRow label="Last" error="Wrong" />
    </SettingsCard>,
  );
  // Two rows remain, since the null between them renders nothing. The first has no line above it
  // and the second has one, so lines go by the rows that are really there.
  const lines = [...screen.getByTestId("card").children].map((row) => getComputedStyle(row).borderTopWidth);
  expect(lines).toEqual(["0px", "1px"]);
  // Only the last row raises an alert; the empty error of the first draws no element.
  expect(screen.getAllByRole("alert").map((error) => error.textContent)).toEqual(["Wrong"]);
});

test("a choice that is not on offer shows as it is, and another can be made", () => {
  const onValueChange = vi.fn<(value: string) => void>();
  render(
    <SettingsSelect
      label="Speed"
      value="warp"
      options={[{ value: "slow", label: "Slow" }]}
      onValueChange={onValueChange}
    />,
  );
  // The name joins the label and the raw value, as no option supplies a label for it.
  fireEvent.click(screen.getByRole("button", { name: "Speed: warp" }));
  fireEvent.click(screen.getByText("Slow"));
  expect(onValueChange).toHaveBeenCalledWith("slow");
});
