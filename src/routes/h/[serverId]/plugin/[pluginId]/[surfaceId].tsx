export { PluginSurfaceRedirect as default } from "@/shell/host-routes/host-redirects";
