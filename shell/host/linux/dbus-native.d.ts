/** The part of the `@homebridge/dbus-native` package that the host layer uses; its own types lack most of it. */
declare module "@homebridge/dbus-native" {
  import type { EventEmitter } from "node:events";

  interface Message {
    readonly path: string;
    readonly destination: string;
    readonly interface: string;
    readonly member: string;
    readonly signature?: string;
    readonly body?: readonly unknown[];
  }

  /** Each method as [input signature, output signature]; each signal as [signature]; each property as its signature. */
  interface Interface {
    readonly name: string;
    readonly methods?: Readonly<Record<string, readonly [string, string]>>;
    readonly signals?: Readonly<Record<string, readonly string[]>>;
    readonly properties?: Readonly<Record<string, string>>;
  }

  export interface MessageBus {
    readonly connection: EventEmitter & { end(): void };
    readonly signals: EventEmitter;
    readonly name?: string;
    invoke(message: Message, callback: (error: { readonly message: unknown } | null, result?: unknown) => void): void;
    mangle(path: string, name: string, member: string): string;
    exportInterface(implementation: object, path: string, description: Interface): void;
    sendSignal(path: string, name: string, member: string, signature: string, body: readonly unknown[]): void;
  }

  export function sessionBus(): MessageBus;
}
