import "@/i18n/i18n";
import "@/ui/register-themes";
import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import type { ComposerAttachment } from "@/session/composer-attachment";
import { AttachmentTray } from "./attachment-tray";

const element = { url: "/", selector: "b", tag: "b", text: "", outerHTML: "<b>", formatted: "<b>" };
const picked: ComposerAttachment = { kind: "browser_element", attachment: element };
const file: ComposerAttachment = { kind: "workspace_file", path: "a.ts", selection: { kind: "whole_file" } };

const countTiles = () => screen.getByTestId("composer-attachment-tray").childElementCount;

test("what was picked twice leaves no tile behind", () => {
  const props = { pendingUploads: [], disabled: false, onOpen: () => {}, onRemove: () => {} };
  const { rerender } = render(<AttachmentTray attachments={[picked, picked, file]} {...props} />);
  expect(countTiles()).toBe(3);
  rerender(<AttachmentTray attachments={[file]} {...props} />);
  expect(countTiles()).toBe(1);
});
