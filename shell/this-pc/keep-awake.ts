import type { SystemDesktop } from "../host/system-desktop";

type Power = Pick<SystemDesktop, "isOnBattery" | "preventSleep">;

const POLL_MS = 15_000;

/**
 * Prevents the computer from sleeping while bots can access it, the user has enabled this, and the computer is plugged
 * in.
 */
export class KeepAwake {
  readonly #power: Promise<Power>;
  readonly #onChange: () => void;
  #isEnabled = false;
  #isConnected = false;
  #onBattery = false;
  #release: (() => void) | undefined;
  #timer: NodeJS.Timeout | undefined;

  /** `onChange` is called when the power supply changes or the system can sleep again. */
  constructor(power: Promise<Power>, onChange: () => void) {
    this.#power = power;
    this.#onChange = onChange;
  }

  get status(): { readonly enabled: boolean; readonly active: boolean; readonly onBattery: boolean } {
    return { enabled: this.#isEnabled, active: this.#release !== undefined, onBattery: this.#onBattery };
  }

  async update(state: { readonly isEnabled: boolean; readonly isConnected: boolean }): Promise<void> {
    this.#isEnabled = state.isEnabled;
    this.#isConnected = state.isConnected;
    clearInterval(this.#timer);
    if (!this.#isEnabled && !this.#release) return;
    const power = await this.#power;
    clearInterval(this.#timer);
    // Only check the power supply when it matters, because each check uses energy.
    if (this.#isEnabled && this.#isConnected)
      this.#timer = setInterval(() => void this.#checkPower(power), POLL_MS).unref();
    await this.#checkPower(power);
    this.#updateSleepBlock(power);
  }

  async #checkPower(power: Power): Promise<void> {
    const onBattery = await power.isOnBattery();
    if (onBattery === this.#onBattery) return;
    this.#onBattery = onBattery;
    this.#updateSleepBlock(power);
    this.#onChange();
  }

  #updateSleepBlock(power: Power): void {
    const isWanted = this.#isEnabled && this.#isConnected && !this.#onBattery;
    if (isWanted === (this.#release !== undefined)) return;
    if (isWanted) {
      console.info("[local-computer] keeping this PC awake while Orvane is connected");
      this.#release = power.preventSleep(() => {
        console.warn("[local-computer] this system can't be kept awake");
        this.#release = undefined;
        this.#onChange();
      });
    } else {
      this.#release?.();
      this.#release = undefined;
      console.info("[local-computer] this PC may sleep again");
    }
  }
}
