import type { Interface, Message, MessageBus } from "@homebridge/dbus-native";

const RESPONSE_TIMEOUT_MS = 10_000;
const BUS = { path: "/org/freedesktop/DBus", destination: "org.freedesktop.DBus", interface: "org.freedesktop.DBus" };

/** The connection to the desktop session's D-Bus. */
export class SessionBus {
  readonly #bus: MessageBus;

  private constructor(bus: MessageBus) {
    this.#bus = bus;
  }

  /**
   * Resolves to undefined if there is no session bus or it does not respond. The address of a bus that does not respond
   * is hidden from child processes, because the browser would wait minutes for it.
   */
  static async open(): Promise<SessionBus | undefined> {
    if (process.platform !== "linux" || !process.env.DBUS_SESSION_BUS_ADDRESS) return undefined;
    const dbus = await import("@homebridge/dbus-native");
    try {
      const bus = new SessionBus(dbus.sessionBus());
      bus.#bus.connection.on("error", () => {}); // Pending calls time out.
      await bus.call({ ...BUS, member: "GetId" });
      return bus;
    } catch {
      process.env.DBUS_SESSION_BUS_ADDRESS = "disabled:";
      return undefined;
    }
  }

  call(message: Message): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const fail = () => reject(new Error(`${message.destination} did not respond to ${message.member}`));
      const timer = setTimeout(fail, RESPONSE_TIMEOUT_MS);
      this.#bus.invoke(message, (error, result) => {
        clearTimeout(timer);
        if (error) reject(new Error(String(error.message)));
        else resolve(result);
      });
    });
  }

  /** Calls `changed` with whether a program owns the bus name, at once and after each change. */
  async watchName(name: string, changed: (isOwned: boolean) => void): Promise<void> {
    const match = `type='signal',sender='${BUS.destination}',member='NameOwnerChanged',arg0='${name}'`;
    this.#bus.signals.on(this.#bus.mangle(BUS.path, BUS.interface, "NameOwnerChanged"), ([subject, , owner]) => {
      if (subject === name) changed(owner !== "");
    });
    await this.call({ ...BUS, member: "AddMatch", signature: "s", body: [match] });
    changed((await this.call({ ...BUS, member: "NameHasOwner", signature: "s", body: [name] })) === true);
  }

  /** Exports an object's methods and properties to other programs. */
  export(path: string, description: Interface, implementation: object): void {
    this.#bus.exportInterface(implementation, path, description);
  }

  emit(path: string, name: string, member: string, signature: string, body: readonly unknown[]): void {
    this.#bus.sendSignal(path, name, member, signature, body);
  }

  close(): void {
    this.#bus.connection.end();
  }
}
