import { expect, test } from "vitest";
import type { DesktopAppUpdateCheck } from "@/device/desktop-updates";
import { i18n } from "@/i18n/i18n";
import { resolveUpdateCalloutDescriptor } from "./update-callout-descriptor";

const update = (latestVersion: string | null) => ({ latestVersion }) as DesktopAppUpdateCheck;
const available = {
  isDesktopApp: true,
  status: "available",
  isInstalling: false,
  availableUpdate: update("V1.4.0"),
  errorMessage: null,
  t: i18n.t,
} as const;

test("says what can be installed, that it is being installed, or why not", () => {
  expect(resolveUpdateCalloutDescriptor(available)).toMatchObject({
    dismissalKey: "desktop-update:available:V1.4.0",
    body: { kind: "available", versionLabel: "v1.4.0" },
    showGiftIcon: true,
    actions: [{ role: "changelog" }, { role: "install", disabled: false }],
  });
  expect(resolveUpdateCalloutDescriptor({ ...available, availableUpdate: update(null) })).toMatchObject({
    dismissalKey: "desktop-update:available:unknown",
    body: { versionLabel: null },
  });
  expect(resolveUpdateCalloutDescriptor({ ...available, isInstalling: true })).toMatchObject({
    title: "Installing update",
    showGiftIcon: false,
    actions: [{}, { role: "install", label: "Installing...", disabled: true }],
  });
  expect(resolveUpdateCalloutDescriptor({ ...available, status: "error", errorMessage: "no space" })).toMatchObject({
    variant: "error",
    body: { kind: "error", message: "no space" },
    actions: [{}, { role: "retry" }],
  });
});

test("says nothing while an update is being prepared, nor outside the desktop shell", () => {
  expect(resolveUpdateCalloutDescriptor({ ...available, status: "pending" })).toBeNull();
  expect(resolveUpdateCalloutDescriptor({ ...available, isDesktopApp: false })).toBeNull();
});
