export { AgentRouteScreen as default } from "@/shell/host-routes/agent-route-screen";
