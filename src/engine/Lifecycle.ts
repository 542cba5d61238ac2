import { reportError } from '../base/guard';
import type { Component } from './Component';

/** Bits of `Component.lifeFlags`; one number, so that subclasses may name their own fields freely. */
export const Life = { Disabled: 1, Loaded: 2, Running: 4, Started: 8, Destroyed: 16 } as const;

interface Hooks {
  onLoad?(): unknown;
  onEnable?(): unknown;
  start?(): unknown;
  update?(deltaSeconds: number): unknown;
  lateUpdate?(deltaSeconds: number): unknown;
  onDisable?(): unknown;
  onDestroy?(): unknown;
}

const toStart = new Set<Component>();
const updating = new Set<Component>();
const lateUpdating = new Set<Component>();
let frameSeconds = 0;

function call(component: Component, hook: keyof Hooks, deltaSeconds = 0): void {
  const hooks = component as unknown as Hooks;
  if (!hooks[hook]) return;
  try {
    const result = hooks[hook](deltaSeconds);
    if (result instanceof Promise) result.catch(error => reportError(nameOf(component, hook), error));
  } catch (error) {
    reportError(nameOf(component, hook), error);
  }
}

function nameOf(component: Component, hook: string): string {
  return `${component.constructor.name}.${hook}`;
}

/** Calls onLoad when the component's node is shown for the first time. */
export function loadComponent(component: Component): void {
  if (component.lifeFlags & (Life.Loaded | Life.Destroyed) || !component.node.activeInHierarchy) return;
  component.lifeFlags |= Life.Loaded;
  call(component, 'onLoad');
}

/** Calls the enable or disable hook if the component's running state is out of date. */
export function refreshComponent(component: Component): void {
  const flags = component.lifeFlags;
  if (!(flags & Life.Loaded)) return;
  const shouldRun = !(flags & (Life.Disabled | Life.Destroyed)) && component.node.activeInHierarchy;
  if (shouldRun === Boolean(flags & Life.Running)) return;
  component.lifeFlags ^= Life.Running;
  if (shouldRun) {
    if (flags & Life.Started) follow(component);
    else if (takesPartInFrames(component)) toStart.add(component);
    call(component, 'onEnable');
  } else {
    toStart.delete(component);
    updating.delete(component);
    lateUpdating.delete(component);
    call(component, 'onDisable');
  }
}

/** Calls the disable hook and then the destroy hook, each at most once. */
export function endComponent(component: Component): void {
  if (component.lifeFlags & Life.Destroyed) return;
  component.lifeFlags |= Life.Disabled;
  refreshComponent(component);
  if (component.lifeFlags & Life.Destroyed) return;
  component.lifeFlags |= Life.Destroyed;
  if (component.lifeFlags & Life.Loaded) call(component, 'onDestroy');
}

/** Labels, sprites and shapes don't, and lists create them by the hundred. */
function takesPartInFrames(component: Component): boolean {
  const { start, update, lateUpdate } = component as unknown as Hooks;
  return Boolean(start ?? update ?? lateUpdate);
}

function follow(component: Component): void {
  const hooks = component as unknown as Hooks;
  if (hooks.update) updating.add(component);
  if (hooks.lateUpdate) lateUpdating.add(component);
}

function updateOne(component: Component): void {
  call(component, 'update', frameSeconds);
}

function lateUpdateOne(component: Component): void {
  call(component, 'lateUpdate', frameSeconds);
}

/** Starts new components. Those created by a start hook are started in the next frame. */
export function startComponents(): void {
  if (toStart.size === 0) return;
  const due = [...toStart];
  for (const component of due) {
    if (!toStart.delete(component)) continue;
    component.lifeFlags |= Life.Started;
    call(component, 'start');
    if (component.lifeFlags & Life.Running) follow(component);
  }
}

/** Components with an update hook have their own list, so the others cost nothing per frame. */
export function updateComponents(deltaSeconds: number): void {
  frameSeconds = deltaSeconds;
  updating.forEach(updateOne);
}

export function lateUpdateComponents(deltaSeconds: number): void {
  frameSeconds = deltaSeconds;
  lateUpdating.forEach(lateUpdateOne);
}
