export { SettingsSectionScreen as default } from "@/screens/host-settings/settings-section-screen";
