import type { EditBox } from './input/EditBox';
import type { PointerInput } from './input/Input';
import type { ScrollView } from './input/ScrollView';

/** These propagate through the tree: capture from the root, target, bubble. */
export const POINTER_EVENTS = ['pressStart', 'pressMove', 'pressEnd', 'pressCancel', 'wheel'] as const;
export type PointerEventName = (typeof POINTER_EVENTS)[number];

export type ScrollEdgeEvent = 'scrolledToTop' | 'scrolledToBottom' | 'scrolledToLeft' | 'scrolledToRight';

/** Maps each node event to its payload type. */
export interface NodeEvents
  extends Record<PointerEventName, PointerInput>,
    Record<'scrollBegan' | 'scrolling' | 'scrollEnded' | 'contentResized' | ScrollEdgeEvent, ScrollView>,
    Record<'editBegan' | 'textChanged' | 'editReturn' | 'editEnded', EditBox> {}

export type NodeEventName = keyof NodeEvents;
export type NodeHandler<Name extends NodeEventName> = (event: NodeEvents[Name]) => void;
