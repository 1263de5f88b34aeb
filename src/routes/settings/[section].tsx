export { ComingScreen as default } from "@/screens/first-light/coming-screen";
