export { SettingsLayout as default } from "@/shell/settings-routes/settings-layout";
