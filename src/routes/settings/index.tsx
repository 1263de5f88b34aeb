export { SettingsIndexRoute as default } from "@/shell/settings-routes/app-settings-routes";
