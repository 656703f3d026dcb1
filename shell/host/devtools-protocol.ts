/** The DevTools protocol commands that the host layer uses, as [parameters, result]. */
export interface Commands {
  "Browser.close": [object, unknown];
  "Browser.getVersion": [object, { readonly product: string; readonly userAgent: string }];
  "Browser.getWindowForTarget": [{ targetId: string }, { readonly windowId: number; readonly bounds: WindowBounds }];
  "Browser.grantPermissions": [{ permissions: readonly string[]; browserContextId: string }, unknown];
  "Browser.setDockTile": [{ badgeLabel: string }, unknown];
  "Browser.setDownloadBehavior": [
    (
      | { behavior: "allowAndName"; downloadPath: string; eventsEnabled: true }
      | { behavior: "deny"; browserContextId?: string }
    ),
    unknown,
  ];
  "Browser.setPermission": [{ permission: { name: string }; setting: "granted"; origin: string }, unknown];
  "Browser.setWindowBounds": [{ windowId: number; bounds: Partial<WindowBounds> }, unknown];
  "DOM.describeNode": [{ objectId: string }, { readonly node: { readonly frameId: string } }];
  "DOM.getFileInfo": [{ objectId: string }, { readonly path: string }];
  "Emulation.getScreenInfos": [object, { readonly screenInfos: readonly ScreenInfo[] }];
  "Emulation.setDefaultBackgroundColorOverride": [{ color: { r: 0; g: 0; b: 0; a: 0 } }, unknown];
  "Emulation.setDeviceMetricsOverride": [
    { width: number; height: number; deviceScaleFactor: number; mobile: false },
    unknown,
  ];
  "Emulation.setUserAgentOverride": [{ userAgent: string }, unknown];
  "Extensions.loadUnpacked": [{ path: string }, unknown];
  "Fetch.continueRequest": [{ requestId: string; headers?: readonly Header[] }, unknown];
  "Fetch.continueResponse": [{ requestId: string; responseCode: number; responseHeaders: readonly Header[] }, unknown];
  "Fetch.enable": [{ patterns: readonly RequestPattern[] }, unknown];
  "Fetch.failRequest": [{ requestId: string; errorReason: "Aborted" | "BlockedByClient" | "Failed" }, unknown];
  "Fetch.fulfillRequest": [
    { requestId: string; responseCode: number; responseHeaders: readonly Header[]; body: string },
    unknown,
  ];
  "Input.dispatchKeyEvent": [KeyPress, unknown];
  "Log.enable": [object, unknown];
  "Page.addScriptToEvaluateOnNewDocument": [{ source: string; worldName?: string }, unknown];
  "Page.bringToFront": [object, unknown];
  "Page.captureScreenshot": [
    { format: "png" | "jpeg"; quality?: number; clip: ScreenshotClip },
    { readonly data: string },
  ];
  "Page.createIsolatedWorld": [{ frameId: string; worldName: string }, { readonly executionContextId: number }];
  "Page.enable": [object, unknown];
  "Page.handleJavaScriptDialog": [{ accept: boolean }, unknown];
  "Page.navigate": [{ url: string }, { readonly errorText?: string }];
  "Page.printToPDF": [PdfOptions, { readonly data: string }];
  "Page.reload": [{ ignoreCache: boolean }, unknown];
  "Page.screencastFrameAck": [{ sessionId: number }, unknown];
  "Page.startScreencast": [{ format: "jpeg"; quality: number }, unknown];
  "Page.stopLoading": [object, unknown];
  "Page.stopScreencast": [object, unknown];
  "Runtime.addBinding": [{ name: string; executionContextName?: string }, unknown];
  "Runtime.discardConsoleEntries": [object, unknown];
  "Runtime.enable": [object, unknown];
  "Runtime.evaluate": [
    { expression: string; contextId?: number; awaitPromise?: boolean; returnByValue?: boolean; userGesture?: boolean },
    { readonly result: RemoteValue; readonly exceptionDetails?: ExceptionDetails },
  ];
  "Runtime.releaseObject": [{ objectId: string }, unknown];
  "Runtime.runIfWaitingForDebugger": [object, unknown];
  "Runtime.terminateExecution": [object, unknown];
  "SystemInfo.getProcessInfo": [
    object,
    { readonly processInfo: readonly { readonly type: string; readonly id: number }[] },
  ];
  "Target.activateTarget": [{ targetId: string }, unknown];
  "Target.attachToTarget": [{ targetId: string; flatten: true }, { readonly sessionId: string }];
  "Target.closeTarget": [{ targetId: string }, unknown];
  "Target.createBrowserContext": [object, { readonly browserContextId: string }];
  "Target.createTarget": [{ url: string; newWindow: true; browserContextId?: string }, { readonly targetId: string }];
  "Target.detachFromTarget": [{ sessionId: string }, unknown];
  "Target.getTargetInfo": [{ targetId: string }, { readonly targetInfo: TargetInfo }];
  "Target.openDevTools": [{ targetId: string }, unknown];
  "Target.setAutoAttach": [{ autoAttach: boolean; waitForDebuggerOnStart: boolean; flatten: boolean }, unknown];
  "Target.setDiscoverTargets": [{ discover: true }, unknown];
}

/** The events that the host layer listens to, with their parameters. */
export interface Events {
  "Browser.downloadProgress": {
    readonly guid: string;
    readonly state: "inProgress" | "completed" | "canceled";
    readonly filePath?: string;
  };
  "Browser.downloadWillBegin": { readonly guid: string; readonly suggestedFilename: string };
  "Fetch.requestPaused": PausedRequest;
  "Inspector.targetCrashed": object;
  "Log.entryAdded": {
    readonly entry: {
      readonly level: string;
      readonly text: string;
      readonly url?: string;
      readonly lineNumber?: number;
      readonly args?: readonly RemoteValue[];
    };
  };
  "Page.domContentEventFired": object;
  "Page.frameNavigated": { readonly frame: { readonly id: string; readonly parentId?: string; readonly url: string } };
  "Page.frameRequestedNavigation": { readonly frameId: string };
  "Page.frameStartedNavigating": { readonly frameId: string; readonly navigationType: string };
  "Page.javascriptDialogOpening": { readonly type: "alert" | "confirm" | "prompt" | "beforeunload" };
  "Page.loadEventFired": object;
  "Page.navigatedWithinDocument": { readonly frameId: string; readonly url: string };
  "Page.screencastFrame": { readonly data: string; readonly sessionId: number };
  "Runtime.bindingCalled": { readonly name: string; readonly payload: string; readonly executionContextId: number };
  "Runtime.consoleAPICalled": {
    readonly type: string;
    readonly args: readonly RemoteValue[];
    readonly stackTrace?: { readonly callFrames: readonly CallFrame[] };
  };
  "Runtime.exceptionThrown": { readonly exceptionDetails: ExceptionDetails };
  "Runtime.executionContextCreated": {
    readonly context: {
      readonly id: number;
      readonly name: string;
      readonly origin: string;
      readonly auxData?: { readonly frameId?: string; readonly isDefault?: boolean };
    };
  };
  "Target.attachedToTarget": { readonly sessionId: string; readonly targetInfo: TargetInfo };
  "Target.targetCrashed": { readonly targetId: string; readonly status: string; readonly errorCode: number };
  "Target.targetCreated": { readonly targetInfo: TargetInfo };
  "Target.targetInfoChanged": { readonly targetInfo: TargetInfo };
  "Target.targetDestroyed": { readonly targetId: string };
}

export interface KeyPress {
  readonly type: "keyDown" | "rawKeyDown" | "keyUp";
  /** A bit mask: 1 for Alt, 2 for Control, 4 for Command and 8 for Shift. */
  readonly modifiers: number;
  readonly key: string;
  readonly code: string;
  readonly windowsVirtualKeyCode: number;
  /** Editing commands, such as "paste". On macOS the browser derives none from the keys. */
  readonly commands?: readonly string[];
}

export interface WindowBounds {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  readonly windowState: "normal" | "minimized" | "maximized" | "fullscreen";
}

interface ScreenshotClip {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly scale: number;
}

/** Sizes and margins are in inches. */
export interface PdfOptions {
  readonly printBackground: boolean;
  readonly landscape: boolean;
  readonly scale: number;
  readonly paperWidth: number;
  readonly paperHeight: number;
  readonly marginTop: number;
  readonly marginBottom: number;
  readonly marginLeft: number;
  readonly marginRight: number;
  readonly preferCSSPageSize: boolean;
  readonly displayHeaderFooter: boolean;
  readonly pageRanges: string;
}

export interface Header {
  readonly name: string;
  readonly value: string;
}

export interface RequestPattern {
  readonly urlPattern: string;
  /** Pauses requests when their response arrives. By default, they pause before they are sent. */
  readonly requestStage?: "Response";
  readonly resourceType?: string;
}

export interface PausedRequest {
  readonly requestId: string;
  readonly frameId: string;
  readonly resourceType: string;
  /** Set if the request paused with its response. */
  readonly responseStatusCode?: number;
  readonly responseHeaders?: readonly Header[];
  readonly request: {
    readonly url: string;
    readonly method: string;
    readonly headers: Readonly<Record<string, string>>;
    readonly postData?: string;
  };
}

export interface TargetInfo {
  readonly targetId: string;
  readonly type: string;
  readonly url: string;
}

interface RemoteValue {
  readonly type: string;
  readonly value?: unknown;
  readonly description?: string;
  readonly objectId?: string;
}

export interface ExceptionDetails {
  readonly text: string;
  readonly url?: string;
  readonly lineNumber: number;
  readonly exception?: RemoteValue;
}

interface CallFrame {
  readonly url: string;
  readonly lineNumber: number;
}

interface ScreenInfo {
  readonly availLeft: number;
  readonly availTop: number;
  readonly availWidth: number;
  readonly availHeight: number;
  readonly isPrimary: boolean;
}
