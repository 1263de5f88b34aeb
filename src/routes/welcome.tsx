export { WelcomeScreen as default } from "@/screens/first-light/welcome-screen";
