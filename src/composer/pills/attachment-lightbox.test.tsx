/*
 * Checks that AttachmentLightbox asks its owner to close it when the panel around it becomes
 * inactive, using an owner that keeps the source in state.
 */
import { render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, test } from "vitest";
import { RetainedPanel } from "@/ui/retained-panel";
import { FakeApp } from "../../../tests/fakes/app";
import { AttachmentLightbox, type AttachmentLightboxSource } from "./attachment-lightbox";

function Picture() {
  const [source, setSource] = useState<AttachmentLightboxSource | null>({ type: "uri", uri: "https://a.test/b.png" });
  return <AttachmentLightbox source={source} onClose={() => setSource(null)} />;
}

const draw = (active: boolean) => (
  <FakeApp>
    <RetainedPanel active={active}>
      <Picture />
    </RetainedPanel>
  </FakeApp>
);

test("an open picture closes when its conversation goes out of sight, and stays closed", () => {
  const { rerender } = render(draw(true));
  expect(screen.getByRole("dialog")).toBeTruthy();
  // The second round matters: a picture that was merely hidden would be back once the panel is
  // active, whereas here onClose has set the source to null.
  for (const active of [false, true]) {
    rerender(draw(active));
    expect(screen.queryByRole("dialog")).toBeNull();
  }
});
