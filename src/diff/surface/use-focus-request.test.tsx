/*
 * Runs useFocusRequest through a series of renders with real models and a real DiffPlace, and
 * compares the calls to onToggleFile and scrollTo after each stage. Folding is changed by hand
 * through the props, since the mocked toggle does nothing.
 */
import { renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import { DiffDocumentBuilder } from "../model/build-diff-document";
import { createDiffTextMeasurer } from "../model/text-measurer";
import { DiffPlace } from "./diff-place";
import type { DiffSurfaceProps } from "./diff-surface-props";
import { useFocusRequest } from "./use-focus-request";

const toFile = (path: string): CheckoutDiffFile => ({
  path,
  isNew: false,
  isDeleted: false,
  additions: 0,
  deletions: 0,
  hunks: [],
});
const files = [toFile("a"), toFile("b")];
const builder = new DiffDocumentBuilder({
  layout: "unified",
  wrapLines: false,
  viewportWidth: 400,
  typography: { family: "monospace", size: 12, lineHeight: 18 },
  measurer: createDiffTextMeasurer((text) => 10 * text.length),
  labels: { binary: "", tooLarge: "" },
});

test("a folded file is opened first, and then brought into view once for each request", () => {
  const onToggleFile = vi.fn<(path: string) => void>();
  const scrollTo = vi.fn<(top: number) => void>();
  // Made outside the hook's callback, so that the requests it has served are remembered across
  // renders.
  const keptPlace = new DiffPlace();
  const { rerender } = renderHook(
    ({ folded, focusRequestId }) => {
      const mode = { kind: "working", focusPath: "b", focusRequestId } as const;
      const model = builder.build({ files, collapsedFilePaths: new Set(folded) });
      useFocusRequest({ mode, keptPlace, onToggleFile } as unknown as DiffSurfaceProps, model, scrollTo);
    },
    { initialProps: { folded: ["b"], focusRequestId: 1 } },
  );
  // The folded file is asked to open, but the request is not yet served and nothing scrolls.
  expect([onToggleFile.mock.calls, scrollTo.mock.calls]).toEqual([[["b"]], []]);
  rerender({ folded: [], focusRequestId: 1 });
  // Folding the file again under a served request neither opens nor scrolls it.
  rerender({ folded: ["b"], focusRequestId: 1 });
  expect([onToggleFile.mock.calls, scrollTo.mock.calls]).toEqual([[["b"]], [[31]]]);
  // Another id makes another request, so the same path is brought to the same top again.
  rerender({ folded: [], focusRequestId: 2 });
  expect(scrollTo.mock.calls).toEqual([[31], [31]]);
});
