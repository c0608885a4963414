import { basename } from "node:path";
import type { HtmlTagDescriptor, Plugin, Rolldown } from "vite";

type Modules = Rolldown.ChunkingContext;

const PACKAGE = /node_modules[\\/](?:@[^\\/]+[\\/])?([^\\/]+)/;
const LOW_LAYER = /[\\/]src[\\/](?:shell|ui|session)[\\/]/;

/** Modules with all that they import at once, near and far. */
function withImports(ids: readonly string[], modules: Modules): Set<string> {
  const found = new Set(ids);
  for (const module of found) for (const part of modules.getModuleInfo(module)?.importedIds ?? []) found.add(part);
  return found;
}

/**
 * Which modules share a script file. Every file that a page needs to start costs a member far away a moment, so there
 * are few: its bootstrap, and one for each of `starts`, whose modules come together with all that they import. What
 * loads later has files of its own, and so has every package that only it needs; the small pieces that many views are
 * made of share one, and so do the domains' parts that many of them show.
 */
export function scriptFiles(starts: readonly (readonly string[])[]): Rolldown.CodeSplittingGroup[] {
  const startFiles = starts.map((start) => {
    let needed: Set<string> | undefined;
    const needs = (id: string, modules: Modules) => {
      needed ??= withImports(start, modules);
      return needed.has(id);
    };
    return { name: basename(start[0] ?? "", ".tsx"), needs };
  });
  /** A piece that needs a package would bring it to everybody. */
  const isLight = (id: string, modules: Modules) =>
    [...withImports([id], modules)].every(
      (part) => !PACKAGE.test(part) || startFiles.some(({ needs }) => needs(part, modules)),
    );
  // What a file takes it takes with all imports, except for those that the files before it have.
  const files: Omit<Rolldown.CodeSplittingGroup, "priority">[] = [
    { name: "bootstrap", tags: ["$initial"] },
    ...startFiles.map(({ name, needs }) => ({
      name: (id: string, modules: Modules) => (needs(id, modules) ? name : null),
    })),
    { name: (id) => PACKAGE.exec(id)?.[1] },
    { name: (id, modules) => (isLight(id, modules) ? "pieces" : null), test: LOW_LAYER, minShareCount: 2 },
    { name: (id, modules) => (isLight(id, modules) ? "parts" : null), minShareCount: 5 },
  ];
  return files.map((file, at) => ({ ...file, priority: files.length - at }));
}

/** Names in a built page what its bootstrap will ask for, so that a browser far away fetches all of it at once. */
export function namedStart(): Plugin {
  const link = (attributes: Record<string, string>): HtmlTagDescriptor => ({
    tag: "link",
    attrs: { ...attributes, crossorigin: true },
    injectTo: "head",
  });
  return {
    name: "zorv-named-start",
    transformIndexHtml(_html, { bundle = {}, chunk: bootstrap }) {
      const parts = Object.values(bundle).filter((file) => file.type === "chunk");
      const start = parts.filter(({ fileName }) => bootstrap?.dynamicImports.includes(fileName));
      const scripts = new Set(start.flatMap(({ fileName, imports }) => [fileName, ...imports]));
      scripts.delete(bootstrap?.fileName ?? "");
      const styles = new Set(start.flatMap(({ viteMetadata }) => [...(viteMetadata?.importedCss ?? [])]));
      return [
        ...Array.from(scripts, (file) => link({ rel: "modulepreload", href: `/${file}` })),
        ...Array.from(styles, (file) => link({ rel: "preload", as: "style", href: `/${file}` })),
      ];
    },
  };
}
