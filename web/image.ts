import {createElement} from 'react';
import type {ImageProps} from 'react-native';
import {Image as WebImage} from 'react-native-web';
import {addressOf} from '../peers/messenger/hosts';

const MEDIA = addressOf('media');

/** What is posted in the local messenger lies on this machine, where the page asks for it by an address of its own. */
export const Image = (props: ImageProps) => createElement(WebImage, {...props, source: locate(props.source)});

function locate(source: ImageProps['source']) {
  const uri = typeof source === 'object' && 'uri' in source ? source.uri : undefined;
  return uri?.startsWith(MEDIA) ? {uri: `/peer/zalo/media?link=${encodeURIComponent(uri)}`} : source;
}
