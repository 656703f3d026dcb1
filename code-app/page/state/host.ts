interface OrvaneHost {
  invoke<Result = unknown>(channel: string, ...parameters: unknown[]): Promise<Result>;
  on<Payload>(channel: string, listener: (payload: Payload) => void): () => void;
  /** The modes besides Orvane and Code that the main page offers. */
  readonly modes: readonly string[];
}

declare global {
  interface Window {
    /** The bridge to the shell; see desktop/preload.ts. */
    readonly orvaneHost: OrvaneHost;
  }
}

export const host = window.orvaneHost;

export function appInfo(): Promise<{ readonly apiUrl: string; readonly skin: string }> {
  return host.invoke("orvane:app-info");
}
