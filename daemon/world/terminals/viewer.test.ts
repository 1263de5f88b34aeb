import { expect, test } from "vitest";
import { Viewer } from "./viewer.ts";

test("whoever reads too slowly misses output, and then gets the screen anew", () => {
  const sent: { length: number; arrive: () => void }[] = [];
  let pictures = 0;
  const viewer = new Viewer(
    {
      client: {},
      restore: undefined,
      show: (view, arrive) => void sent.push({ length: "text" in view ? view.text.length : 0, arrive }),
    },
    () => (pictures += 1),
  );
  const piece = "x".repeat(100_000);
  for (let count = 0; count < 20; count += 1) viewer.output(piece);
  expect(sent.length).toBeLessThan(8);
  for (const { arrive } of sent.splice(0)) arrive();
  expect(pictures).toBe(1);
  viewer.output("on it goes");
  expect(sent).toMatchObject([{ length: 10 }]);
});
