import type { Component } from '../../engine';

export type HudPanelView = Component & {
  // Some panels take more than their size; `openPanelView` knows what.
  // biome-ignore lint/suspicious/noExplicitAny: each panel has arguments of its own
  init(...options: any[]): Promise<void>;
  /** For a panel that is shown again. */
  refreshBuildingLevel?(): void;
  refresh?(): void;
};

type PanelClass = new () => HudPanelView;

const files = import.meta.glob<Record<string, PanelClass>>([
  '../../**/screens/**/*PanelView.ts',
  '!../../shell/**',
  '!../../ui/**',
]);

/** Each panel is fetched when it is first opened. Nothing for one that isn't built. */
export async function loadPanelClass(name: string): Promise<PanelClass | null> {
  const path = Object.keys(files).find(file => file.endsWith(`/${name}.ts`));
  return path ? ((await files[path]!())[name] ?? null) : null;
}
