export { WorkspaceRouteScreen as default } from "@/shell/host-routes/workspace-route-screen";
