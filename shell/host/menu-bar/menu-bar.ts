import { ignored } from "@shared/errors/ignored";
import type { Background } from "../browser";
import { chordOf, isChordPressed } from "../chord";
import { BINDING, type PageMessages } from "../page-messages";
import { addMenuBar, type MenuBarData } from "./in-page-menu";
import { chordsOf, type Menu, type MenuItem } from "./menu";
import { menuStyle } from "./menu-style";

const CHANNEL = "menu:click";

/**
 * The app's menu bar. The browser's app window has none, so it is rendered in the page, which also handles its chords.
 */
export class MenuBar {
  readonly #messages: PageMessages;
  readonly #background: () => Background;
  #menus: readonly Menu[] = [];

  constructor(messages: PageMessages, background: () => Background) {
    this.#messages = messages;
    this.#background = background;
    messages.handle(CHANNEL, (id) => this.#items()[Number(id)]?.click());
    messages.runInEachDocument(() => this.#script());
  }

  /** Replaces all menus. */
  set(menus: readonly Menu[]): void {
    this.#menus = menus;
    this.#messages.run(this.#script()).catch(ignored("the next document gets the menus when it opens"));
  }

  open(): void {
    this.#messages.run("orvaneMenus.open()").catch(ignored("the window is loading"));
  }

  #items(): MenuItem[] {
    return this.#menus.flatMap(({ items }) => items).filter((item) => item !== "separator");
  }

  #script(): string {
    const items = this.#items();
    const data: MenuBarData = {
      menus: this.#menus.map((menu) => ({
        label: menu.label,
        items: menu.items.map((item) =>
          item === "separator"
            ? item
            : {
                id: items.indexOf(item),
                label: item.label,
                keys: keyLabel(item.accelerator),
                isEnabled: item.isEnabled !== false,
                isChosen: item.isChosen,
              },
        ),
      })),
      chords: items.flatMap((item, id) =>
        chordsOf(item).map((chord) => ({ id, pageTakesKeysIn: item.pageTakesKeysIn, ...chordOf(chord) })),
      ),
      binding: BINDING,
      channel: CHANNEL,
      style: menuStyle(this.#background()),
    };
    return `(${addMenuBar})(${JSON.stringify(data)}, ${isChordPressed})`;
  }
}

function keyLabel(accelerator = ""): string {
  if (process.platform !== "darwin") return accelerator.replace("CmdOrCtrl", "Ctrl");
  return accelerator.replace("CmdOrCtrl+", "⌘").replace("Ctrl+", "⌃").replace("Alt+", "⌥").replace("Shift+", "⇧");
}
