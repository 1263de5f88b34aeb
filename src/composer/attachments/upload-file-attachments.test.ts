/*
 * Tries the upload against a client that only records its calls: the size limit, a file that can't
 * be read, and the order of sending. Each test gets fresh mocks from `setUp`.
 */
import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import type { SelectedFile } from "@/device/picked-files";
import { uploadFileAttachments } from "./upload-file-attachments";

const limit = 50 * 1024 * 1024;

function setUp() {
  const read = vi.fn<(fileName: string) => void>();
  const uploadFile = vi.fn<DaemonClient["uploadFile"]>(async ({ fileName, mimeType }) => ({
    file: { type: "uploaded_file", id: fileName, fileName, mimeType, size: 1, path: `/uploads/${fileName}` },
    error: null,
    requestId: "r",
  }));
  // `size` is what a file tells beforehand, `length` what reading it yields. Without `size` the
  // file has to be read to be measured.
  const file = (fileName: string, length: number, size?: number): SelectedFile => ({
    fileName,
    mimeType: "text/plain",
    size,
    // Notes the read, then answers with a bare `byteLength`, so a file over 50 MB costs no memory.
    readBytes: async () => (read(fileName), { byteLength: length } as Uint8Array),
  });
  return {
    read,
    uploadFile,
    file,
    upload: (...files: SelectedFile[]) => uploadFileAttachments({ client: { uploadFile }, files }),
  };
}

test("a file that is too large is not even read, and keeps the others here", async () => {
  const { read, uploadFile, file, upload } = setUp();
  await expect(upload(file("a", 1, 1), file("film", limit + 1, limit + 1))).rejects.toThrow("film");
  expect(read).not.toHaveBeenCalled();
  // Neither tells its size now, so both are read, yet the film is refused before "a" is sent.
  await expect(upload(file("a", 1), file("film", limit + 1))).rejects.toThrow("film");
  expect(uploadFile).not.toHaveBeenCalled();
});

/**
 * Stands in for the file's own reader below. The size of 1 passes the check, so it is the read
 * that fails.
 */
const readBytes = () => Promise.reject(new DOMException("A requested file could not be found.", "NotFoundError"));

test("of a folder it is said that it can't be attached", async () => {
  const { file, upload } = setUp();
  await expect(upload({ ...file("notes", 1, 1), readBytes })).rejects.toThrow("notes can't be read. Only files");
});

test("files go one by one, each read once, until the host refuses one", async () => {
  const { read, uploadFile, file, upload } = setUp();
  // Exactly the limit is still allowed. "a" is read ahead to be measured, and those bytes are sent
  // without a second read.
  expect(await upload(file("a", limit), file("b", 1, 1))).toMatchObject([
    { kind: "file", attachment: { path: "/uploads/a" } },
    { kind: "file", attachment: { path: "/uploads/b" } },
  ]);
  expect(read.mock.calls).toEqual([["a"], ["b"]]);
  uploadFile.mockResolvedValueOnce({ file: null, error: null, requestId: "r" });
  await expect(upload(file("c", 1), file("d", 1))).rejects.toThrow("Upload failed.");
  // Two from the first upload and one for "c"; "d" is never sent.
  expect(uploadFile).toHaveBeenCalledTimes(3);
});
