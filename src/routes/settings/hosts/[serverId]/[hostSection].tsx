export { SettingsHostSectionRoute as default } from "@/shell/settings-routes/host-settings-routes";
