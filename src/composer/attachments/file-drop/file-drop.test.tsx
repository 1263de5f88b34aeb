import "@/i18n/i18n";
import "@/ui/register-themes";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { DesktopDrag, DesktopHost } from "@/device/desktop-bridge";
import { droppedItemsToSelectedFiles, type DroppedFileItem } from "@/device/dropped-files";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import { persistImages } from "@/session/attachments/persist-images";
import { serializeWorkspaceFileDragPayload, WORKSPACE_FILE_DRAG_MIME } from "@/session/workspace-file-drag";
import { RetainedPanel } from "@/ui/retained-panel";
import { FileDropZone } from "./file-drop-zone";
import { useFileDrop } from "./use-file-drop";

vi.mock("@/session/attachments/persist-images", () => ({ persistImages: vi.fn<() => Promise<unknown>>() }));

const sink = {
  onFiles: vi.fn<(images: AttachmentMetadata[]) => void>(),
  onGenericFiles: vi.fn<(items: DroppedFileItem[]) => void>(),
  onWorkspaceFile: vi.fn<(payload: object) => void>(),
};
beforeEach(() => {
  vi.clearAllMocks();
  vi.mocked(persistImages).mockImplementation(async (images) => images as unknown as AttachmentMetadata[]);
});

function Composer({ isBusy = false }) {
  useFileDrop(sink, { disabled: isBusy });
  return <div data-testid="composer" />;
}

async function show(isBusy?: boolean): Promise<HTMLElement> {
  render(
    <FileDropZone>
      <Composer isBusy={isBusy ?? false} />
    </FileDropZone>,
  );
  await act(async () => {});
  return screen.getByTestId("composer");
}

const files = [new File(["a"], "a.png", { type: "image/png" }), new File(["b"], "b.csv")];
const drag = (data: Record<string, string> = {}, dropped: File[] = []) => ({
  dataTransfer: {
    types: [...Object.keys(data), ...(dropped.length > 0 ? ["Files"] : [])],
    files: dropped,
    getData: (type: string) => data[type] ?? "",
  },
});
const isInvited = () => !screen.getByText("Drop files here").closest("[aria-hidden=true]");

test("pictures are kept on the device, and all else is left to the composer", async () => {
  const composer = await show();
  fireEvent.dragEnter(composer, drag({ "text/plain": "Hi" }));
  expect(isInvited()).toBe(false);
  fireEvent.dragLeave(composer);
  fireEvent.dragEnter(composer, drag({}, files));
  fireEvent.dragEnter(composer.parentElement!, drag({}, files));
  fireEvent.dragLeave(composer);
  expect(isInvited()).toBe(true);
  await act(async () => void fireEvent.drop(composer, drag({}, files)));
  expect(isInvited()).toBe(false);
  expect(sink.onFiles.mock.calls[0]![0]).toMatchObject([{ fileName: "a.png", mimeType: "image/png" }]);
  const [other, ...more] = droppedItemsToSelectedFiles(sink.onGenericFiles.mock.calls[0]![0]);
  expect([other?.fileName, other?.mimeType, await other?.readBytes(), more]).toEqual([
    "b.csv",
    "text/csv",
    new Uint8Array([98]),
    [],
  ]);
});

test("the invitation goes with the pointer, though what lay under it was drawn anew", async () => {
  const composer = await show();
  const row = composer.appendChild(document.createElement("p"));
  fireEvent.dragEnter(row, drag({}, files));
  row.remove();
  fireEvent.dragEnter(composer, drag({}, files));
  fireEvent.dragLeave(composer);
  expect(isInvited()).toBe(false);
});

test("a file of the workspace comes as it is, and what is malformed not at all", async () => {
  const composer = await show();
  const attachment = { kind: "workspace_file", path: "a.ts", selection: { kind: "whole_file" } } as const;
  const payload = { version: 1, serverId: "s", workspaceId: "w", attachment } as const;
  const lines = { kind: "line_range", startLine: 5, endLine: 3 } as const;
  for (const text of [
    serializeWorkspaceFileDragPayload(payload),
    JSON.stringify({ ...payload, version: 2 }),
    JSON.stringify({ ...payload, attachment: { ...attachment, selection: lines } }),
    "{",
  ])
    fireEvent.drop(composer, drag({ [WORKSPACE_FILE_DRAG_MIME]: text }));
  expect(sink.onWorkspaceFile.mock.calls).toEqual([[payload]]);
});

test("a busy composer takes nothing, and the browser stays where it is", async () => {
  const composer = await show(true);
  expect(fireEvent.drop(composer, drag({}, files))).toBe(false);
  expect(sink.onGenericFiles).not.toHaveBeenCalled();
});

const Workspace = ({ active }: { active: boolean }) => (
  <RetainedPanel active={active}>
    <FileDropZone>
      <Composer />
    </FileDropZone>
  </RetainedPanel>
);

test("what is dropped into the desktop window reaches the composers that can be seen", async () => {
  let tell: ((event: { payload: DesktopDrag }) => void) | undefined;
  const stop = vi.fn<() => void>();
  const onDragDropEvent = async (listener: typeof tell) => ((tell = listener), stop);
  const desktop: DesktopHost = { platform: "linux", window: { getCurrentWindow: () => ({ onDragDropEvent }) } };
  vi.stubGlobal("desktop", desktop);
  const { rerender } = render(<Workspace active />);
  await act(async () => {});
  await act(async () => tell!({ payload: { type: "drop", paths: ["/tmp/notes/", "C:\\a\\b.PNG"] } }));
  expect(droppedItemsToSelectedFiles(sink.onGenericFiles.mock.calls[0]![0])).toMatchObject([{ fileName: "notes" }]);
  expect(sink.onFiles.mock.calls[0]![0]).toMatchObject([{ fileName: "b.PNG", mimeType: "image/png" }]);
  rerender(<Workspace active={false} />);
  await act(async () => {});
  expect(stop).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});
