/** Returns the API path of an engine, or of a subpath such as "install". */
export function instancePath(instanceId: string, subpath?: string): string {
  const path = `/api/instances/${encodeURIComponent(instanceId)}`;
  return subpath ? `${path}/${subpath}` : path;
}
