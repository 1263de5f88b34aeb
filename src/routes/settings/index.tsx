export { HostsScreen as default } from "@/screens/host-settings/hosts-screen";
