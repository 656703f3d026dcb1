import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { nativePhonePlatform, phonePlugin } from "@/lib/bridge/bridge";
import { isWebAddress } from "@/lib/links/in-app-browser";
import { openLink } from "@/lib/links/open-link";
import { Observable } from "@/lib/observable/observable";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { type StoreVersions, UPDATE_AVAILABLE, UPDATE_CANCELLED, UPDATE_DONE, UPDATE_IN_PROGRESS } from "./plugins";
import { isNewerVersion } from "./store-versions";

/** What the phone's app store reports about this app. Only Android has "updating". */
export interface StoreUpdate {
  readonly status: "idle" | "checking" | "available" | "updating" | "latest" | "unavailable";
  /** The installed and the available version. */
  readonly current?: string;
  readonly available?: string;
  /** Whether the app can install the update itself, which only Android supports. */
  readonly isInstallable?: boolean;
}

const PLAY_RECHECK_MS = 6 * 60 * 60_000;

export const storeUpdate = new Observable<StoreUpdate>({ status: "idle" });

let checkedAt = 0;
let check: Promise<void> | undefined;

/** Checks the phone's app store for a newer version and updates `storeUpdate`. Does nothing outside the phone apps. */
export function checkStoreUpdate(): Promise<void> {
  const platform = nativePhonePlatform();
  if (!platform) return Promise.resolve();
  check ??= loadStoreUpdate(platform).finally(() => {
    check = undefined;
  });
  return check;
}

async function loadStoreUpdate(platform: "android" | "ios"): Promise<void> {
  checkedAt = Date.now();
  storeUpdate.change({ status: "checking" });
  try {
    const plugin = phonePlugin("AppUpdate");
    if (!plugin) throw new Error("this version of the phone app cannot ask its store");
    const versions = await plugin.getAppUpdateInfo();
    const { currentVersionName: current, availableVersionName: available } = versions;
    storeUpdate.change({ current, available, ...(platform === "ios" ? iosStatus(versions) : androidStatus(versions)) });
    if (platform === "android" && versions.updateAvailability === UPDATE_IN_PROGRESS) void installStoreUpdate();
  } catch (error) {
    console.warn(platform === "ios" ? "[ios-update] check failed:" : "[play-update] check failed:", reasonOf(error));
    storeUpdate.change({ status: "unavailable" });
  }
}

function androidStatus({ updateAvailability, immediateUpdateAllowed }: StoreVersions): StoreUpdate {
  if (updateAvailability === UPDATE_IN_PROGRESS) return { status: "available", isInstallable: true };
  if (updateAvailability !== UPDATE_AVAILABLE) return { status: "latest" };
  return { status: "available", isInstallable: immediateUpdateAllowed === true };
}

/** The update status on iOS. The store reports no available version for a test version of the app. */
function iosStatus({ currentVersionName = "", availableVersionName = "" }: StoreVersions): StoreUpdate {
  if (availableVersionName === "") return { status: "unavailable" };
  return { status: isNewerVersion(availableVersionName, currentVersionName) ? "available" : "latest" };
}

/** Installs the update in the Android app. If that is not possible, opens the app's page in the store. */
export async function installStoreUpdate(): Promise<void> {
  const { status, isInstallable } = storeUpdate.get();
  const plugin = phonePlugin("AppUpdate");
  if (plugin && status === "available" && isInstallable) {
    storeUpdate.change({ status: "updating" });
    const code = await plugin.performImmediateUpdate().then(
      (result) => result.code,
      (error: unknown) => {
        console.warn("[play-update] in-app update failed:", reasonOf(error));
        return undefined;
      },
    );
    if (code === UPDATE_DONE) return; // the store restarts the app after the update
    storeUpdate.change({ status: "available" });
    if (code === UPDATE_CANCELLED) return;
  }
  await openStorePage();
}

/** Opens the app's page in the phone's app store. */
export async function openStorePage(): Promise<void> {
  const isIosApp = nativePhonePlatform() === "ios";
  const opened = phonePlugin("AppUpdate")?.openAppStore(isIosApp ? { appId: APP_CONFIG.iosAppId } : undefined);
  try {
    if (!opened) throw new Error("there is no such plugin");
    await opened;
  } catch {
    openAddress(isIosApp ? APP_CONFIG.iosAppUrl : APP_CONFIG.androidAppUrl);
  }
}

/** Opens the page where testers of the iOS app get new versions. */
export function openTestVersions(): void {
  openAddress(APP_CONFIG.iosTestAppUrl || APP_CONFIG.iosAppUrl);
}

/** Opens a URL. If it has a custom scheme, the phone opens it in the app that handles the scheme. */
function openAddress(address: string): void {
  if (isWebAddress(address)) openLink(address);
  else if (address) location.assign(address);
}

/** In the Android app, checks for an update now, and when the user returns to the app after some hours. */
export function startStoreUpdateWatch(): void {
  if (nativePhonePlatform() !== "android") return;
  void checkStoreUpdate();
  phonePlugin("App")
    ?.addListener("appStateChange", ({ isActive }) => {
      if (isActive && Date.now() - checkedAt >= PLAY_RECHECK_MS) void checkStoreUpdate();
    })
    .catch(ignored("the next start checks again"));
}
