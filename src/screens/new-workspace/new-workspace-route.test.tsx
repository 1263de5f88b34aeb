/*
 * Renders the route with the router and the screen mocked, and checks that the activity which the
 * screen reads follows the route's focus.
 */
import { render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { NewWorkspaceRoute } from "./new-workspace-route";

/**
 * Vitest lifts `vi.mock` above the imports, so what its factories use must be hoisted too.
 */
const navigation = vi.hoisted(() => ({ isFocused: true }));
vi.mock("expo-router", () => ({
  useFocusEffect() {},
  useIsFocused: () => navigation.isFocused,
  useLocalSearchParams: () => ({}),
}));
const show = vi.hoisted(() => vi.fn<(isActive: boolean) => void>());
vi.mock("./new-workspace-screen", () => ({
  NewWorkspaceScreen() {
    show(useRetainedPanelActive());
    return null;
  },
}));

test("below another screen it rests, so that a dictation there does not go on unseen", () => {
  const { rerender } = render(<NewWorkspaceRoute />);
  expect(show).toHaveBeenLastCalledWith(true);
  // The mocked hook notifies nobody, so the change shows only after the rerender.
  navigation.isFocused = false;
  rerender(<NewWorkspaceRoute />);
  expect(show).toHaveBeenLastCalledWith(false);
});
