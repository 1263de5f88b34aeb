/*
 * Follows one web view through hiding and showing its panel, with the real driver and a mocked
 * page that records each source sent and lets the test answer through `tell`.
 */
import { act, render } from "@testing-library/react";
import { useImperativeHandle } from "react";
import { expect, test, vi } from "vitest";
import { RetainedPanel } from "@/ui/retained-panel";
import type { DiagramPageProps } from "./diagram-page";
import { MermaidWebView } from "./mermaid-web-view";

const doNothing = () => {};
const sent: string[] = [];
let tell: (message: object) => void;

vi.mock("./mermaid-runtime-html", () => ({ mermaidRuntimeHtml: "<p>" }));
vi.mock("./diagram-page-view", () => ({
  DiagramPageView({ ref, onMessage }: DiagramPageProps) {
    useImperativeHandle(ref, () => (message) => void sent.push((JSON.parse(message) as { source: string }).source), []);
    tell = (message) => onMessage(JSON.stringify(message));
    return null;
  },
}));

test("a diagram whose panel was hidden before it was drawn is drawn when that is seen again", async () => {
  let request = { revision: 1, source: "flowchart", colorScheme: "dark" as const };
  const fail = vi.fn<(revision: number) => void>();
  const draw = (active: boolean) => (
    <RetainedPanel active={active}>
      <MermaidWebView request={request} interactive={false} onRendered={doNothing} onRenderFailed={fail} />
    </RetainedPanel>
  );
  const { rerender } = render(draw(true));
  // The HTML comes from a dynamic import, so the page is mounted only some time after the first
  // render.
  await vi.waitFor(() => expect(tell).toBeDefined());
  rerender(draw(false));
  // The driver hands out the request, but a hidden view just remembers it as undrawn.
  act(() => tell({ type: "bridgeReady" }));
  expect(sent).toEqual([]);
  rerender(draw(true));
  expect(sent).toEqual(["flowchart"]);
  rerender(draw(false));
  // The answer is dropped before it reaches the driver or `onRenderFailed`, so the same request
  // goes out again once seen.
  act(() => tell({ type: "renderError", revision: 1 })); // It has no size while it is hidden.
  expect(fail).not.toHaveBeenCalled();
  rerender(draw(true));
  expect(sent).toEqual(["flowchart", "flowchart"]);
  const drawn = { type: "rendered", ...request, width: 1, height: 1 };
  act(() => tell(drawn));
  request = { ...request, revision: 2, source: "pie" };
  rerender(draw(true));
  // Its revision is 1 while 2 was sent last, so "pie" still counts as undrawn.
  act(() => tell(drawn)); // The earlier drawing has another size, since the window has.
  rerender(draw(false));
  // `request` is spread last, making this the answer for revision 2; it arrives while hidden,
  // hence the second "pie".
  act(() => tell({ ...drawn, ...request }));
  rerender(draw(true));
  expect(sent).toEqual(["flowchart", "flowchart", "pie", "pie"]);
});
