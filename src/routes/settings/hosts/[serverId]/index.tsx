export { HostScreen as default } from "@/screens/host-settings/host-screen";
