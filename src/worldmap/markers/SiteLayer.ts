import type { MapPoint } from '../../base/MapPoint';
import { Assets, GameNode, Sprite } from '../../engine';
import type { WorldCell } from '../../world/cells/WorldCell';
import { MapLayer } from '../MapLayer';
import { SITE_MARKER_RATIO } from '../services/markerPlacement';

const BUNDLE = 'world_map';
/** How far from its centre a picture takes taps, as a fraction of its size. */
export const TAP_SHARE = 0.45;

/** A picture that stands on a cell. */
export interface Site {
  readonly cell: WorldCell;
  readonly node: GameNode;
  /** In map pixels. */
  readonly height: number;
  rank: SiteRank;
}

/** In a crowded view, less important sites become minor, and those with no room at all are hidden. */
export type SiteRank = 'major' | 'minor' | 'hidden';

/** An axis-aligned rectangle given by its centre, in the map's local space. */
export interface Box {
  readonly x: number;
  readonly y: number;
  readonly halfWidth: number;
  readonly halfHeight: number;
}

export function overlap(a: Box, b: Box): boolean {
  return Math.abs(a.x - b.x) < a.halfWidth + b.halfWidth && Math.abs(a.y - b.y) < a.halfHeight + b.halfHeight;
}

export const MINOR_SHARE = 0.5;
/** The opaque fraction of a headquarters picture's width; its sides are transparent. */
export const PICTURE_SHARE = 0.8;

/** The scale for a picture that zooms with the map but keeps a minimum on-screen size. */
export function getSiteScale(height: number, minScreenSize: number, cameraScale: number): number {
  return Math.max(1, minScreenSize / (height * cameraScale));
}

/** A layer of headquarters, branches or other sites with a picture. */
export abstract class SiteLayer extends MapLayer {
  protected abstract readonly minScreenSize: number;
  protected readonly sites = new Map<string, Site>();

  override follow(_isAtRest: boolean): void {
    for (const site of this.sites.values()) if (site.node.active) this.fit(site);
  }

  private fit({ node, height, rank }: Site): void {
    const least = this.minScreenSize * (rank === 'major' ? 1 : MINOR_SHARE);
    node.opacity = rank === 'hidden' ? 0 : 255;
    node.setScale(getSiteScale(height, least, this.map.camera.scale));
  }

  /** The box of a site's picture at major rank, or null if there is no such site. */
  getBox(name: string): Box | null {
    const site = this.sites.get(name);
    if (!site) return null;
    const { node, height } = site;
    const halfHeight = (height * getSiteScale(height, this.minScreenSize, this.map.camera.scale)) / 2;
    return { x: node.x, y: node.y, halfWidth: SITE_MARKER_RATIO * halfHeight, halfHeight };
  }

  setRank(name: string, rank: SiteRank): void {
    const site = this.sites.get(name);
    if (!site || site.rank === rank) return;
    site.rank = rank;
    this.fit(site);
  }

  override pick(mapX: number, mapY: number): (() => void) | null {
    if (!this.node.active) return null;
    const local = this.map.camera.mapPointToLocalPoint(mapX, mapY);
    const isHit = ({ node, rank }: Site) =>
      node.active &&
      rank !== 'hidden' &&
      Math.abs(local.x - node.x) <= TAP_SHARE * node.width * node.scaleX &&
      Math.abs(local.y - node.y) <= TAP_SHARE * node.height * node.scaleY;
    const hit = [...this.sites].findLast(([, site]) => isHit(site));
    return hit ? () => this.open(...hit) : null;
  }

  /** Handles a tap on a site. By default it counts as a tap on the site's cell. */
  protected open(_name: string, { cell }: Site): void {
    const center = this.map.cells.getCellCenter(cell);
    if (center) this.map.input.onCellTap?.(center[0], center[1]);
  }

  /** Replaces any existing picture with the same name. */
  protected put(name: string, cell: WorldCell, point: MapPoint, height: number, picture: string): void {
    this.remove(name);
    const { x, y } = this.map.camera.mapPointToLocalPoint(point.x, point.y);
    const node = this.node.addChild(new GameNode(name)).setPosition(x, y);
    node.setSize(SITE_MARKER_RATIO * height, height);
    const sprite = node.addComponent(Sprite);
    const ready = Assets.getFrame(picture, BUNDLE);
    if (ready) sprite.frame = ready;
    else {
      void Assets.loadFrame(picture, BUNDLE).then(frame => {
        if (sprite.isValid) sprite.frame = frame;
      });
    }
    this.sites.set(name, { cell, node, height, rank: 'major' });
  }

  protected remove(name: string): void {
    this.sites.get(name)?.node.destroy();
    this.sites.delete(name);
  }
}
