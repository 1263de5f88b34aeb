/*
 * Registers the "file" panel, whose component is imported only on demand, and derives the tab's
 * label, icon and tooltip from the path.
 */
import { useMemo } from "react";
import { definePanel } from "@/panels/registry/panel-registry";
import { latePage } from "@/ui/late-page";
import { createFileIcon } from "./file-icon";

export const filePanelRegistration = definePanel("file", {
  component: latePage(async () => (await import("./file-panel")).FilePanel),
  useDescriptor({ path }) {
    // Empty parts are skipped: "src/a.ts" gives "a.ts", "src/lib/" gives "lib", and "/" has no
    // part left, so the path itself is used.
    const label = path.split("/").findLast(Boolean) ?? path;
    // Made again only when the label changes, so other renders keep the same icon.
    const icon = useMemo(() => createFileIcon(label), [label]);
    return { label, subtitle: path, tooltip: path, titleState: "ready", icon, statusBucket: null };
  },
});
