export { HostIndexScreen as default } from "@/shell/host-routes/host-index-screen";
