import type { TFunction } from "i18next";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { isWeb } from "@/device/platform";

/** The texts of an attempt to connect. A page never learns why a socket failed, so there they name what to look at. */
export function buildDirectConnectionLabels(t: TFunction) {
  const isPage = isWeb && !isDesktopShellRuntime();
  return {
    hostRequired: t("pairing.direct.errors.hostRequired"),
    invalidPort: t("pairing.direct.errors.invalidPort"),
    invalidConnection: t("pairing.direct.errors.invalidConnection"),
    failedToConnect: (endpoint: string) => t("pairing.direct.errors.failedToConnect", { endpoint }),
    noAdditionalDetails: (detail: string) => t("pairing.direct.errors.noAdditionalDetails", { detail }),
    timedOut: t("pairing.direct.errors.timedOut"),
    refused: t("pairing.direct.errors.refused"),
    hostNotFound: t("pairing.direct.errors.hostNotFound"),
    hostUnreachable: t("pairing.direct.errors.hostUnreachable"),
    tlsError: t("pairing.direct.errors.tlsError"),
    incompatible: t("pairing.direct.errors.incompatible"),
    unableToConnect: t(`pairing.direct.errors.${isPage ? "unableToConnectFromPage" : "unableToConnect"}`),
    details: (detail: string) => t("pairing.direct.errors.details", { detail }),
  };
}

export type DirectConnectionLabels = ReturnType<typeof buildDirectConnectionLabels>;

/** The same where a relay leads to the host: what can't be reached is the relay, and no address was typed. */
export function buildRelayConnectionLabels(t: TFunction): DirectConnectionLabels {
  const unreachable = t("pairing.link.errors.unreachable");
  return {
    ...buildDirectConnectionLabels(t),
    refused: unreachable,
    hostNotFound: unreachable,
    hostUnreachable: unreachable,
    tlsError: unreachable,
    unableToConnect: unreachable,
  };
}
