import { ctx } from "expo-router/_ctx";
import { useEffect, useState, type ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { BackHeader } from "@/chrome/header/back-header";
import { Alert } from "@/ui/controls/alert";
import { fetchAtLast } from "@/ui/fetch-at-last";
import { prepareLateScreens } from "./late-shell";

interface RouteFile {
  default: ComponentType;
}

/** The bundler's promise of a piece also bears what it will give, if that is there already. */
type LoadedRoute = RouteFile | (Promise<RouteFile> & { _result?: RouteFile | Promise<RouteFile> });

/** Routes whose own code may have come before the rest that they need. */
const incomplete = new Set<string>();

async function loadRoute(file: string, code = ctx(file) as LoadedRoute): Promise<RouteFile> {
  incomplete.add(file);
  const [route] = await Promise.all([code, prepareLateScreens()]);
  incomplete.delete(file);
  return route;
}

/** The routes whose code is being waited for, by file. */
const underWay = new Map<string, Promise<RouteFile>>();

/**
 * The files of the screens. Some come only when their screen is opened, and the page's host may be away in that moment.
 * Left to the router, the whole app would end then.
 */
export const patientRoutes: typeof ctx = Object.assign((file: string): unknown => {
  const awaited = underWay.get(file);
  if (awaited) return awaited;
  const route = ctx(file) as LoadedRoute;
  // React may hold back for 300 ms whatever it had to wait for, however short the wait. So a screen whose code is there
  // is handed on without a promise.
  // oxlint-disable-next-line no-underscore-dangle -- it is the bundler's
  const known = route instanceof Promise ? route._result : route;
  if (known && !(known instanceof Promise) && !incomplete.has(file)) return known;
  const whole = loadRoute(file, route)
    .catch(() => {
      const screen = <LateScreen load={() => loadRoute(file)} />;
      return { default: () => screen };
    })
    .finally(() => underWay.delete(file));
  underWay.set(file, whole);
  return whole;
}, ctx);

/** Says that the screen is still to come, until it is there. */
function LateScreen({ load }: { load: () => Promise<RouteFile> }) {
  const { t } = useTranslation();
  const [Screen, setScreen] = useState<ComponentType | null>(null);
  useEffect(() => {
    void fetchAtLast(load).then((file) => setScreen(() => file.default));
  }, [load]);
  if (Screen) return <Screen />;
  return (
    <View style={styles.screen}>
      <BackHeader />
      <View style={styles.notice}>
        <Alert title={t("common.errors.pageNotLoaded")} description={t("common.errors.pageComesLater")} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  notice: { width: "100%", maxWidth: 480, marginHorizontal: "auto", padding: spacing[4] },
}));
