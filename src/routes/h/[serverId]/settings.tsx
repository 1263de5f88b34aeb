export { LegacyHostSettingsRoute as default } from "@/shell/host-routes/host-redirects";
