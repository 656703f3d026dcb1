import koffi from "koffi";
import type { HelperRequest, SystemHotKey } from "../desktop-helper";

const WM_HOTKEY = 0x0312;
/** The message id with which Windows reports events of the tray icon. */
const WM_TRAY = 0x8000;
const LEFT_BUTTON_UP = 0x0202;
const RIGHT_BUTTON_UP = 0x0205;
const SW_HIDE = 0;
const SW_SHOW_WITHOUT_FOCUS = 8;
const NIM_ADD = 0;
const NIM_DELETE = 2;
const SHOW_MESSAGE_ICON_TIP = 7;
const SEPARATOR = 0x0800;
/** TPM_RETURNCMD and TPM_RIGHTBUTTON: return the chosen item, and accept right clicks too. */
const MENU_FLAGS = 0x0102;
const ANY_PROCESS = 0xffffffff;
const CLASS_NAME = "OrvaneZoravarTray";
const BROWSER_CLASS = "Chrome_WidgetWin_1";
const MAX_TIP_LENGTH = 127;

const POINT = koffi.struct("POINT", { x: "int32_t", y: "int32_t" });
koffi.struct("MSG", {
  window: "void *",
  message: "uint32_t",
  wParam: "uintptr_t",
  lParam: "intptr_t",
  time: "uint32_t",
  point: POINT,
});
const WindowProcedure = koffi.proto(
  "intptr_t __stdcall WindowProcedure(void *window, uint32_t message, uintptr_t wParam, intptr_t lParam)",
);
const WNDCLASSEXW = koffi.struct("WNDCLASSEXW", {
  size: "uint32_t",
  style: "uint32_t",
  procedure: koffi.pointer(WindowProcedure),
  classExtra: "int32_t",
  windowExtra: "int32_t",
  instance: "void *",
  icon: "void *",
  cursor: "void *",
  background: "void *",
  menuName: "str16",
  className: "str16",
  smallIcon: "void *",
});
const NOTIFYICONDATAW = koffi.struct("NOTIFYICONDATAW", {
  size: "uint32_t",
  window: "void *",
  id: "uint32_t",
  flags: "uint32_t",
  callbackMessage: "uint32_t",
  icon: "void *",
  tip: koffi.array("char16_t", MAX_TIP_LENGTH + 1, "String"),
  state: "uint32_t",
  stateMask: "uint32_t",
  info: koffi.array("char16_t", 256, "String"),
  version: "uint32_t",
  infoTitle: koffi.array("char16_t", 64, "String"),
  infoFlags: "uint32_t",
  guid: koffi.array("uint8_t", 16),
  balloonIcon: "void *",
});

const user32 = koffi.load("user32.dll");
const RegisterClass = user32.func("uint16_t __stdcall RegisterClassExW(const WNDCLASSEXW *windowClass)");
const CreateWindow = user32.func(
  "void * __stdcall CreateWindowExW(uint32_t extendedStyle, str16 className, str16 title, uint32_t style, int x, int y, int width, int height, void *parent, void *menu, void *instance, void *parameter)",
);
const DefWindowProc = user32.func(
  "intptr_t __stdcall DefWindowProcW(void *window, uint32_t message, uintptr_t wParam, intptr_t lParam)",
);
const PeekMessage = user32.func(
  "int __stdcall PeekMessageW(_Out_ MSG *message, void *window, uint32_t first, uint32_t last, uint32_t remove)",
);
const DispatchMessage = user32.func("intptr_t __stdcall DispatchMessageW(const MSG *message)");
const PostMessage = user32.func(
  "int __stdcall PostMessageW(void *window, uint32_t message, uintptr_t wParam, intptr_t lParam)",
);
const RegisterMessage = user32.func("uint32_t __stdcall RegisterWindowMessageW(str16 name)");
const RegisterHotKey = user32.func(
  "int __stdcall RegisterHotKey(void *window, int id, uint32_t modifiers, uint32_t key)",
);
const UnregisterHotKey = user32.func("int __stdcall UnregisterHotKey(void *window, int id)");
const FindWindow = user32.func(
  "void * __stdcall FindWindowExW(void *parent, void *after, str16 className, str16 title)",
);
const GetWindowProcess = user32.func(
  "uint32_t __stdcall GetWindowThreadProcessId(void *window, _Out_ uint32_t *process)",
);
const IsWindowVisible = user32.func("int __stdcall IsWindowVisible(void *window)");
const ShowWindow = user32.func("int __stdcall ShowWindow(void *window, int command)");
const SetForegroundWindow = user32.func("int __stdcall SetForegroundWindow(void *window)");
const AllowSetForegroundWindow = user32.func("int __stdcall AllowSetForegroundWindow(uint32_t process)");
const GetCursorPos = user32.func("int __stdcall GetCursorPos(_Out_ POINT *point)");
const CreatePopupMenu = user32.func("void * __stdcall CreatePopupMenu()");
const AppendMenu = user32.func("int __stdcall AppendMenuW(void *menu, uint32_t flags, uintptr_t id, str16 label)");
const TrackPopupMenu = user32.func(
  "int __stdcall TrackPopupMenu(void *menu, uint32_t flags, int x, int y, int reserved, void *window, void *rectangle)",
);
const DestroyMenu = user32.func("int __stdcall DestroyMenu(void *menu)");
const CreateIcon = user32.func(
  "void * __stdcall CreateIcon(void *instance, int width, int height, uint8_t planes, uint8_t bits, const uint8_t *mask, const uint8_t *colors)",
);
const NotifyIcon = koffi
  .load("shell32.dll")
  .func("int __stdcall Shell_NotifyIconW(uint32_t action, const NOTIFYICONDATAW *data)");

type TrayRequest = Extract<HelperRequest, { kind: "showTray" }>;

/**
 * Hot keys, the tray icon and the visibility of the browser's window on Windows. Methods with a boolean result return
 * whether Windows accepted the call.
 */
export class WindowsTaskbar {
  /** An invisible window that receives the messages of the hot keys and the tray icon. */
  readonly #window: bigint;
  readonly #taskbarCreated: number = RegisterMessage("TaskbarCreated");
  readonly #activated: (id: number, item?: number) => void;
  #tray: { readonly id: number; readonly menu: TrayRequest["menu"]; readonly data: object } | undefined;
  #browserWindow: bigint | null = null;

  /**
   * `activated` is called with the id of a pressed hot key, or with the id of the tray icon and the chosen menu item.
   */
  constructor(activated: (id: number, item?: number) => void) {
    this.#activated = activated;
    const procedure = koffi.register(this.#receive.bind(this), koffi.pointer(WindowProcedure));
    RegisterClass({ size: koffi.sizeof(WNDCLASSEXW), procedure, className: CLASS_NAME });
    this.#window = CreateWindow(0, CLASS_NAME, "", 0, 0, 0, 0, 0, null, null, null, null);
    if (!this.#window) throw new Error("Windows refused the helper's window");
  }

  dispatchMessages(): void {
    const message = {};
    while (PeekMessage(message, null, 0, 0, 1)) DispatchMessage(message);
  }

  grabHotKey(id: number, { modifiers, key }: SystemHotKey): boolean {
    return RegisterHotKey(this.#window, id, modifiers, key) !== 0;
  }

  releaseHotKey(id: number): boolean {
    return UnregisterHotKey(this.#window, id) !== 0;
  }

  showTray(id: number, { tooltip, icon: { width, height, data }, menu }: TrayRequest): boolean {
    const colors = Buffer.from(data, "base64");
    // Convert RGBA to BGRA, the order that Windows expects.
    for (let at = 0; at < colors.length; at += 4) colors.subarray(at, at + 3).reverse();
    const icon = CreateIcon(null, width, height, 1, 32, Buffer.alloc(colors.length), colors);
    const common = { size: koffi.sizeof(NOTIFYICONDATAW), window: this.#window, id: 1, guid: new Uint8Array(16) };
    const texts = { tip: tooltip.slice(0, MAX_TIP_LENGTH), info: "", infoTitle: "" };
    const rest = { flags: SHOW_MESSAGE_ICON_TIP, callbackMessage: WM_TRAY, icon, balloonIcon: null };
    const numbers = { state: 0, stateMask: 0, version: 0, infoFlags: 0 };
    this.#tray = { id, menu, data: { ...common, ...texts, ...rest, ...numbers } };
    return NotifyIcon(NIM_ADD, this.#tray.data) !== 0;
  }

  removeTray(): void {
    if (this.#tray) NotifyIcon(NIM_DELETE, this.#tray.data);
  }

  /** Finds the browser's window, for `setWindowVisible`. */
  findWindow(pid: number): boolean {
    let window: bigint | null = null;
    do {
      window = FindWindow(null, window, BROWSER_CLASS, null);
      const owner = [0];
      if (window) GetWindowProcess(window, owner);
      if (window && owner[0] === pid && IsWindowVisible(window)) this.#browserWindow = window;
    } while (window && !this.#browserWindow);
    return this.#browserWindow !== null;
  }

  setWindowVisible(isVisible: boolean): boolean {
    if (!this.#browserWindow) return false;
    ShowWindow(this.#browserWindow, isVisible ? SW_SHOW_WITHOUT_FOCUS : SW_HIDE);
    return true;
  }

  #receive(window: bigint, message: number, wParam: number | bigint, lParam: number | bigint): number | bigint {
    if (message === WM_HOTKEY) this.#activate(Number(wParam));
    else if (message === WM_TRAY && this.#tray) {
      const event = Number(lParam);
      if (event === LEFT_BUTTON_UP) this.#activate(this.#tray.id);
      else if (event === RIGHT_BUTTON_UP) this.#openMenu(this.#tray);
    } else if (message === this.#taskbarCreated && this.#tray) NotifyIcon(NIM_ADD, this.#tray.data);
    else return DefWindowProc(window, message, wParam, lParam);
    return 0;
  }

  #activate(id: number, item?: number): void {
    // Allow the browser to take the focus. Windows permits that only to a process that received the latest user input,
    // or to one that it names.
    AllowSetForegroundWindow(ANY_PROCESS);
    this.#activated(id, item);
  }

  #openMenu({ id, menu }: { readonly id: number; readonly menu: TrayRequest["menu"] }): void {
    const popup = CreatePopupMenu();
    for (const [index, label] of menu.entries()) AppendMenu(popup, label === null ? SEPARATOR : 0, index + 1, label);
    const point = { x: 0, y: 0 };
    GetCursorPos(point);
    // Take the focus first; otherwise the menu stays open when the user clicks elsewhere.
    SetForegroundWindow(this.#window);
    const chosen = TrackPopupMenu(popup, MENU_FLAGS, point.x, point.y, 0, this.#window, null);
    PostMessage(this.#window, 0, 0, 0);
    DestroyMenu(popup);
    if (chosen > 0) this.#activate(id, chosen - 1);
  }
}
