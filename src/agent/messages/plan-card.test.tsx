/*
 * Renders a plan card and checks, by its joined text, what can be read when it is folded by hand,
 * approved or refused.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { Text } from "react-native";
import { expect, test } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { PlanCard } from "./plan-card";

test("a plan folds away once it is refused, and what it asks stays", () => {
  const plan = { text: "Run `a`:\n```js\nconst a = 1;\n```", title: "Proposed", footer: <Text>Approve?</Text> };
  const { rerender, container } = render(<PlanCard {...plan} />);
  expect(container.textContent).toBe("ProposedRun a:const a = 1;Approve?");
  // Nothing but the header is to be pressed.
  fireEvent.click(screen.getByRole("button", { name: "Proposed" }));
  expect(container.textContent).toBe("ProposedApprove?");
  // The card was just folded by hand, yet a new outcome mounts it anew and so opens it again.
  rerender(<PlanCard {...plan} outcome="approved" />);
  expect(container.textContent).toContain("Approved planRun a:");
  rerender(<PlanCard {...plan} outcome="rejected" />);
  expect(container.textContent).toBe("Rejected planApprove?");
});
