import {groups} from '../peers/messenger/group-messages.json';
import {buildVisualRouteFilter} from '../src/core/filters/build-visual-route-filter';
import {storageKeys} from '../src/store/key-value';
import {scene} from './scene';

/** A phone that holds nothing yet gets a driver at work, so that offers have somebody to match; `driver=new` keeps it empty. */
export function settleDriver() {
  if (scene().get('driver') === 'new' || localStorage.getItem(storageKeys.appState) !== null) return;
  localStorage.setItem(storageKeys.appState, JSON.stringify(sampleDriver));
}

export const forgetDriver = () => {
  for (const key of Object.values(storageKeys)) localStorage.removeItem(key);
};

const sampleDriver = {
  driverProfile: {onboardingCompleted: true},
  selectedZaloGroupIds: groups.map(group => group.id),
  filters: [
    buildVisualRouteFilter({id: 'sample_home', originId: 'noi_bai', destId: 'ha_noi'}),
    buildVisualRouteFilter({id: 'sample_out', originId: 'ha_noi', destId: 'noi_bai'}),
    buildVisualRouteFilter({id: 'sample_east', originId: 'ha_noi', destId: 'hai_phong'}),
  ],
};
