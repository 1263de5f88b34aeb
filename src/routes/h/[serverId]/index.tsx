export { HostIndexRoute as default } from "@/shell/host-routes/host-index-route";
