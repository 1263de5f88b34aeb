export { SettingsHostIndexRoute as default } from "@/shell/settings-routes/host-settings-routes";
