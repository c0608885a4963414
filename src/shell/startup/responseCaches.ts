/** Deletes every named response cache of the site. Fails where the browser refuses or keeps none. */
export async function deleteResponseCaches(): Promise<void> {
  const names = await caches.keys();
  await Promise.all(names.map((name) => caches.delete(name)));
}
