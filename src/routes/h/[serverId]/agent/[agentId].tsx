export { HostAgentReadyRoute as default } from "@/shell/host-routes/agent-route";
