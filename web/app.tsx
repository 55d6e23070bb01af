import type {ComponentType} from 'react';
import {AppRegistry} from 'react-native';
import {App} from '../src/app/ui/app';
import {BroadcastPage} from './broadcast-page';
import {ChatPage} from './chat-page';
import {CorridorPage} from './corridor-page';
import './drag';
import {FiltersPage} from './filters-page';
import {HistoryPage} from './history-page';
import {KitPage} from './kit-page';
import {MapPage} from './map-page';
import {PhonePage} from './phone-page';
import {RidesPage} from './rides-page';
import {SamplePage} from './sample-page';
import {scene} from './scene';

/** What the phone shows in place of the app, when its name stands in the address. */
const PAGES: [name: string, Page: ComponentType][] = [
  ['chat', ChatPage],
  ['broadcast', BroadcastPage],
  ['corridor', CorridorPage],
  ['filters', FiltersPage],
  ['history', HistoryPage],
  ['kit', KitPage],
  ['map', MapPage],
  ['phone', PhonePage],
  ['rides', RidesPage],
];
const [, Page] = PAGES.find(([name]) => scene().has(name)) ?? [];

const Root = () =>
  Page ? (
    <SamplePage>
      <Page />
    </SamplePage>
  ) : (
    <App />
  );

AppRegistry.registerComponent('App', () => Root);
AppRegistry.runApplication('App', {rootTag: document.getElementById('phone')});
