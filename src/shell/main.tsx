import "./first";
// Sets up the loading of split pieces, so it comes before all that imports one.
import "expo";
import "@/ui/register-themes";
import { RootApp } from "./root-app";
import { start } from "./start";

start(RootApp);
