/*
 * Registers the panel kind "files" with a component loaded by dynamic import and translated texts
 * looked up when a label function is called.
 */
import { definePanel } from "@/panels/registry/panel-registry";
import { Folder } from "@/ui/icons";
import { latePage } from "@/ui/late-page";

export const filesPanelRegistration = definePanel("files", {
  component: latePage(async () => (await import("./files-panel")).FilesPanel),
  presentation: {
    label: (t) => t("panels.files.label"),
    subtitle: (t) => t("panels.files.subtitle"),
    tooltip: (t) => t("panels.files.tooltip"),
    icon: Folder,
  },
});
