/** Returns the child elements, also of a form with a field named "children", which hides the `children` property. */
export function childElements(element: Element): Element[] {
  return [...element.childNodes].filter((node) => node instanceof Element);
}
