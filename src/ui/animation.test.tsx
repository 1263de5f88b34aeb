import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { AnimatedView, makeMutable, useAnimatedStyle } from "./animation";

test("a view follows the values that its style reads, and is not drawn anew for that", () => {
  const [isLifted, height] = [makeMutable(false), makeMutable(10)];
  let drawings = 0;
  function Panel() {
    drawings += 1;
    const style = useAnimatedStyle(() =>
      isLifted.get() ? { transform: [{ translateY: -height.get() }] } : { maxHeight: 5 },
    );
    return <AnimatedView testID="panel" style={[{ width: 3 }, style]} />;
  }
  const { unmount } = render(<Panel />);
  const { style } = screen.getByTestId("panel");
  expect([style.transform, style.maxHeight]).toEqual(["", "5px"]);
  isLifted.set(true);
  height.set(20);
  expect([style.transform, style.maxHeight]).toEqual(["translateY(-20px)", ""]);
  expect(drawings).toBe(1);
  unmount();
  height.set(30);
  expect(style.transform).toBe("translateY(-20px)");
});
