export { IndexScreen as default } from "@/shell/start-up/index-screen";
