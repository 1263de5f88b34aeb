export { HostRouteLayout as default } from "@/shell/host-routes/host-route-layout";
