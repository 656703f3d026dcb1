import type { Page } from "playwright-core";
import type { DesignNode } from "../shared/design/types";
import type { DesignFiles } from "./design";

/** Returns the controls of a section of the properties panel, by accessible name. */
export function panelSection(page: Page, title: string) {
  const region = page.getByLabel("Properties").getByRole("region", { name: title, exact: true });
  const field = (name: string) => region.getByRole("textbox", { name, exact: true }).last();
  const control = (name: string, role: "button" | "radio" | "switch" = "button") =>
    region.getByRole(role, { name, exact: true });
  return {
    region,
    field,
    control,
    click: (name: string, role?: "radio" | "switch") => control(name, role).first().click(),
    async fillField(name: string, text: string) {
      await field(name).fill(text);
      await page.keyboard.press("Enter");
    },
    async choose(menu: string, option: string) {
      await control(menu).click();
      await page.getByRole("menuitemradio", { name: option }).first().click();
    },
  };
}

/** Returns a layer of the board "home" from the current file. */
export function savedLayer(files: DesignFiles, id: string): DesignNode | undefined {
  const flatten = (node: DesignNode): DesignNode[] => [node, ...(node.children ?? []).flatMap(flatten)];
  return flatten(files.readBoard("home")).find((node) => node.id === id);
}
