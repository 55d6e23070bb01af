import type {Ref} from 'react';
import {FlatList, type FlatListProps} from 'react-native';
import {VisibleScrollView} from './visible-scroll-view';

interface LongListProps<Row> extends FlatListProps<Row> {
  ref?: Ref<FlatList<Row>>;
}

/** For hundreds of rows: it draws those around what is in view. Whoever has high ones begins with fewer. */
export const LongList = <Row,>(props: LongListProps<Row>) => (
  <FlatList
    renderScrollComponent={drawScroller}
    initialNumToRender={16}
    maxToRenderPerBatch={12}
    windowSize={7}
    {...props}
  />
);

const drawScroller = (props: object) => <VisibleScrollView {...props} />;
