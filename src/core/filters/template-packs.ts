import {buildVisualRouteFilter} from './build-visual-route-filter';
import type {RouteFilter} from './route-filter';

/** Routes that a driver takes over as filters all at once. */
export interface RouteTemplatePack {
  id: string;
  routes: readonly RouteTemplateRoute[];
}

export interface RouteTemplateRoute {
  originId: string;
  destId: string;
  minPriceVnd?: number;
  replyTemplate?: string;
}

export const ROUTE_TEMPLATE_PACKS: readonly RouteTemplatePack[] = [];

/** Gives filters for those routes of the pack that the driver has no filter for yet. */
export function instantiateTemplatePack(pack: RouteTemplatePack, existing: readonly RouteFilter[]): RouteFilter[] {
  const taken = new Set(existing.map(({originIds, destIds}) => `${originIds.join(',')}=>${destIds.join(',')}`));
  const filters: RouteFilter[] = [];
  for (const route of pack.routes) {
    const {originId, destId} = route;
    const key = `${originId}=>${destId}`;
    if (taken.has(key)) continue;
    taken.add(key);
    const id = `tpl_${pack.id}_${originId}_${destId}_${Date.now()}_${filters.length}`;
    filters.push(buildVisualRouteFilter({...route, id, autoAccept: false}));
  }
  return filters;
}
