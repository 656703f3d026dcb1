import koffi from "koffi";

const ON_BATTERY = 0;
const CONTINUOUS = 0x80000000;
const SYSTEM_REQUIRED = 1;

koffi.struct("SYSTEM_POWER_STATUS", {
  lineStatus: "uint8_t",
  batteryFlag: "uint8_t",
  batteryPercent: "uint8_t",
  savesEnergy: "uint8_t",
  secondsLeft: "uint32_t",
  secondsFull: "uint32_t",
});

const kernel32 = koffi.load("kernel32.dll");
const GetPowerStatus = kernel32.func("int __stdcall GetSystemPowerStatus(_Out_ SYSTEM_POWER_STATUS *status)");
const SetExecutionState = kernel32.func("uint32_t __stdcall SetThreadExecutionState(uint32_t flags)");

export function isOnBattery(): boolean {
  const status = { lineStatus: 1 };
  return GetPowerStatus(status) !== 0 && status.lineStatus === ON_BATTERY;
}

/**
 * Prevents the system from sleeping, or allows it again. The display may still turn off. The setting ends with this
 * process.
 */
export function setAwake(isAwake: boolean): boolean {
  return SetExecutionState(isAwake ? CONTINUOUS + SYSTEM_REQUIRED : CONTINUOUS) !== 0;
}
