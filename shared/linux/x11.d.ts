/** The part of the `x11` package that the app and its tests use. */
declare module "x11" {
  import type { EventEmitter } from "node:events";

  type Callback<Result> = (error: Error | null | undefined, result: Result) => void;

  interface Display {
    readonly client: Client;
    readonly screen: readonly { readonly root: number }[];
    readonly min_keycode: number;
    readonly max_keycode: number;
  }

  interface Property {
    readonly data: Buffer;
  }

  interface KeyEvent {
    readonly name: string;
    readonly keycode: number;
    readonly buttons: number;
  }

  interface Client extends EventEmitter {
    InternAtom(onlyIfExists: boolean, name: string, callback: Callback<number>): void;
    GetProperty(
      remove: 0 | 1,
      window: number,
      property: number,
      type: number,
      offset: number,
      length: number,
      callback: Callback<Property>,
    ): void;
    QueryTree(window: number, callback: Callback<{ readonly children: readonly number[] }>): void;
    QueryPointer(window: number, callback: Callback<{ readonly keyMask: number }>): void;
    AllocID(): number;
    CreateWindow(
      window: number,
      parent: number,
      ...place: [x: number, y: number, width: number, height: number, border: number]
    ): void;
    MapWindow(window: number): void;
    UnmapWindow(window: number): void;
    SendEvent(destination: number, propagate: boolean, mask: number, event: Buffer): void;
    GetKeyboardMapping(first: number, count: number, callback: Callback<readonly (readonly number[])[]>): void;
    GrabKey(
      window: number,
      ownerEvents: 0 | 1,
      modifiers: number,
      keycode: number,
      pointerMode: 0 | 1,
      keyboardMode: 0 | 1,
      callback?: Callback<unknown>,
    ): void;
    UngrabKey(window: number, keycode: number, modifiers: number): void;
    GetInputFocus(callback: Callback<unknown>): void;
    terminate(): void;
  }

  export function createClient(callback: Callback<Display>): Client;
}
