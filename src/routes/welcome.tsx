export { WelcomeScreen as default } from "@/screens/hosts/welcome-screen";
