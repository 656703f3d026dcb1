import { ignored } from "@shared/errors/ignored";
import { isRecord } from "@shared/values/is-record";
import { nativePhonePlatform, phonePlugin } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { Observable } from "@/lib/observable/observable";
import { onBeforeSignOut } from "@/lib/session/identity";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";

/**
 * The state of push notifications. "unsupported": not in a phone app, or not registered yet. "unavailable": the
 * platform does not offer them. "prompt": the user has not been asked yet.
 */
export type PushStatus = "unsupported" | "unavailable" | "denied" | "prompt" | "on";

export type PushTarget =
  | { readonly room: { readonly projectId: string; readonly roomId: string; readonly thread: number | null } }
  | { readonly botId: string; readonly threadId: string };

const ANDROID_CHANNEL = {
  id: "orvane-turns",
  name: "Turn results",
  description: "When a bot finishes a turn",
  importance: 4, // high: shows on top of other apps
  visibility: 1, // "public": the content also shows on the lock screen
};

/**
 * The storage key for this phone's push token. The platform knows the phone by this token, also after a restart of the
 * app.
 */
const DEVICE_KEY = "orvane.push-device.v1";

/** Limits how long a platform that does not respond can delay the sign-out. */
const UNREGISTER_TIMEOUT_MS = 3000;

export const pushState = new Observable<{ readonly status: PushStatus }>({ status: "unsupported" });

let isStarted = false;
let isListening = false;
let deviceToken: string | undefined;
let openTarget: ((target: PushTarget) => void) | undefined;

/** Sets the handler for taps on push notifications. */
export function onPushTap(open: (target: PushTarget) => void): void {
  openTarget = open;
}

/**
 * Registers this phone for push notifications, asking for permission if needed. `pushState` shows the outcome, which
 * may arrive later. Rejects and keeps the status if the platform does not report whether it offers push notifications.
 * Does nothing if the phone is already registered, and outside the phone apps.
 */
export async function registerPush(): Promise<void> {
  const plugin = phonePlugin("PushNotifications");
  const platform = nativePhonePlatform();
  if (!plugin || !platform || isStarted) return;
  isStarted = true;
  // Listen first: the phone app holds back the tap that has started it until then.
  if (!isListening) {
    isListening = true;
    await Promise.all([
      plugin.addListener("registration", ({ value }) => registerDevice(platform, value)),
      plugin.addListener("registrationError", markRegistrationFailed),
      plugin.addListener("pushNotificationActionPerformed", ({ notification }) => {
        const target = pushTarget(notification.data);
        if (target) openTarget?.(target);
      }),
    ]);
  }
  const { enabled } = await fetchLocalApi<{ enabled?: unknown }>("/api/push/status").catch((error: unknown) => {
    isStarted = false;
    throw error;
  });
  const permission = enabled === true ? await requestPermission(plugin) : undefined;
  if (permission !== "granted") {
    isStarted = false;
    const refused = permission === "denied" ? "denied" : "prompt";
    setPushStatus(enabled === true ? refused : "unavailable");
    return;
  }
  if (platform === "android")
    await plugin.createChannel(ANDROID_CHANNEL).catch(ignored("notifications then use the default channel"));
  await plugin.register().catch(markRegistrationFailed);
}

async function requestPermission(
  plugin: NonNullable<ReturnType<typeof phonePlugin<"PushNotifications">>>,
): Promise<string | undefined> {
  const known = await plugin.checkPermissions().catch(ignored("the user is asked instead"));
  if (known?.receive === "granted") return known.receive;
  return (await plugin.requestPermissions().catch(ignored('the status stays "prompt", with a button to try again')))
    ?.receive;
}

async function registerDevice(platform: "android" | "ios", token: string): Promise<void> {
  if (!isStarted) return; // the user signed out in the meantime
  deviceToken = token;
  writeStoredText(DEVICE_KEY, token);
  const saved = fetchLocalApi("/api/push/devices", { method: "POST", json: { platform, token } });
  const isSaved = await saved.then(() => true, ignored("the settings show the status", false));
  if (deviceToken !== token) return;
  if (isSaved) setPushStatus("on");
  else markRegistrationFailed();
}

/** Marks a registration as failed. The next connection starts another one. */
function markRegistrationFailed(): void {
  isStarted = false;
  setPushStatus("unavailable");
}

/**
 * Removes this phone's registration at each sign-out, so that the phone's next user does not get these notifications.
 */
async function unregisterPush(isRejected: boolean): Promise<void> {
  const token = deviceToken ?? readStoredText(DEVICE_KEY);
  deviceToken = undefined;
  isStarted = false;
  setPushStatus("unsupported");
  const plugin = phonePlugin("PushNotifications");
  if (token === undefined || !plugin) return;
  isListening = false;
  const path = `/api/push/devices/${encodeURIComponent(token)}`;
  const steps = [
    // The platform does not accept this request from a session that it has rejected.
    !isRejected && fetchLocalApi(path, { method: "DELETE" }),
    plugin.unregister?.(),
    plugin.removeAllDeliveredNotifications?.(),
    plugin.removeAllListeners(),
  ];
  const done = Promise.allSettled(steps);
  await Promise.race([done, new Promise((resolve) => setTimeout(resolve, UNREGISTER_TIMEOUT_MS))]);
}

onBeforeSignOut(unregisterPush);

function setPushStatus(status: PushStatus): void {
  if (pushState.get().status !== status) pushState.change({ status });
}

/** Parses the data that the platform attached to a notification. Returns the thread or room to open. */
export function pushTarget(data: unknown): PushTarget | undefined {
  if (!isRecord(data)) return undefined;
  const read = (name: string) => {
    const value = data[name];
    return typeof value === "string" ? value.trim() : "";
  };
  const projectId = read("projectId");
  if (read("kind") === "room_message") {
    const roomId = read("roomId");
    const thread = /^\d+$/.test(read("thread")) ? Number(read("thread")) : 0;
    return projectId && roomId ? { room: { projectId, roomId, thread: thread || null } } : undefined;
  }
  const threadId = read("sessionId");
  return projectId && threadId ? { botId: projectId, threadId } : undefined;
}
