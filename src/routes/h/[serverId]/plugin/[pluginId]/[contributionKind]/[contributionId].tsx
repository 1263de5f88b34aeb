export { PluginSurfaceRoute as default } from "@/shell/host-routes/plugin-surface-route";
