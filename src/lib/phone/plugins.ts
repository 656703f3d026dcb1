type Listen<Events> = <Name extends keyof Events>(
  event: Name,
  listener: (detail: Events[Name]) => void,
) => Promise<{ readonly remove: () => Promise<void> }>;

/** The native plugins of the phone app that this page uses. Older versions of the phone app may lack some. */
export interface PhonePlugins {
  readonly App?: {
    readonly addListener: Listen<{
      backButton: unknown;
      appStateChange: { readonly isActive: boolean };
      appUrlOpen: { readonly url: string };
    }>;
    /** The link that launched the app, if any. */
    readonly getLaunchUrl: () => Promise<{ readonly url: string } | undefined>;
    readonly exitApp: () => Promise<void>;
  };
  readonly AppUpdate?: {
    readonly getAppUpdateInfo: () => Promise<StoreVersions>;
    /** Installs an update. Resolves with `UPDATE_DONE`, `UPDATE_CANCELLED` or another code. */
    readonly performImmediateUpdate: () => Promise<{ readonly code: number }>;
    /** Opens the app's store page. On iOS, `appId` is required. */
    readonly openAppStore: (options?: { appId: string }) => Promise<void>;
  };
  readonly Browser?: { readonly open: (options: { url: string; presentationStyle?: string }) => Promise<void> };
  readonly Haptics?: {
    readonly impact: (options: { style: string }) => Promise<void>;
    readonly notification: (options: { type: string }) => Promise<void>;
  };
  readonly Keyboard?: {
    readonly setResizeMode: (options: { mode: string }) => Promise<void>;
    readonly setScroll: (options: { isDisabled: boolean }) => Promise<void>;
  };
  readonly OrvaneLiveCall?: {
    readonly start: (notice: { title: string; text: string }) => Promise<void>;
    readonly stop: () => Promise<void>;
  };
  readonly PushNotifications?: {
    readonly addListener: Listen<{
      registration: { readonly value: string };
      registrationError: unknown;
      pushNotificationActionPerformed: { readonly notification: { readonly data?: unknown } };
    }>;
    readonly removeAllListeners: () => Promise<void>;
    readonly checkPermissions: () => Promise<{ readonly receive: string }>;
    readonly requestPermissions: () => Promise<{ readonly receive: string }>;
    readonly createChannel: (channel: object) => Promise<void>;
    readonly register: () => Promise<void>;
    /** Stops notifications for this phone until it registers again. */
    readonly unregister?: () => Promise<void>;
    readonly removeAllDeliveredNotifications?: () => Promise<void>;
  };
  readonly SplashScreen?: { readonly hide: (options: { fadeOutDuration: number }) => Promise<void> };
  readonly StatusBar?: {
    readonly setStyle: (options: { style: "DARK" | "LIGHT" }) => Promise<void>;
    readonly setOverlaysWebView: (options: { overlay: boolean }) => Promise<void>;
  };
}

/** The data that the phone's app store reports about this app. */
export interface StoreVersions {
  readonly currentVersionName?: string;
  readonly availableVersionName?: string;
  /** `UPDATE_AVAILABLE`, `UPDATE_IN_PROGRESS` or another code. */
  readonly updateAvailability?: number;
  readonly immediateUpdateAllowed?: boolean;
}

export const UPDATE_AVAILABLE = 2;
export const UPDATE_IN_PROGRESS = 3;

export const UPDATE_DONE = 0;
export const UPDATE_CANCELLED = 1;
