/** Returns the child elements. `children` of a form is its field of that name instead, if it has one. */
export function childElements(element: Element): Element[] {
  return [...element.childNodes].filter((node) => node instanceof Element);
}
