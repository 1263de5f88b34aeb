export { LegacyPluginSurfaceRoute as default } from "@/shell/host-routes/host-redirects";
