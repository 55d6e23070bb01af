import {record, text} from '../../base/guards';
import {ZALO_WEB_ENDPOINTS} from '../wire/endpoints';
import {getZaloErrorMessageVi, messageOf} from '../wire/errors';
import {asRecord} from '../wire/raw-values';
import {PATH} from '../wire/wire-names';
import {fetchJsonWithTimeout, type WebFetch} from './web-request';

export interface QrLoginSnapshot {
  stage: 'IDLE' | 'QR_READY' | 'SCANNED' | 'LOGGED_IN' | 'EXPIRED' | 'ERROR';
  /** The code as an image. */
  qrCodeUrl?: string;
  session?: ZaloWebSession;
  error?: string;
}

export interface ZaloWebSession {
  cookieHeader: string;
  imei: string;
}

/** A login by QR code over plain HTTP. It polls when it is told to: the pace is its owner's. */
export class QrLoginController {
  private readonly fetchImpl: WebFetch;
  private qrToken: string | null = null;
  private snapshot: QrLoginSnapshot = {stage: 'IDLE'};

  constructor(fetchImpl: WebFetch) {
    this.fetchImpl = fetchImpl;
  }

  getSnapshot(): QrLoginSnapshot {
    return this.snapshot;
  }

  async generateQr(): Promise<QrLoginSnapshot> {
    try {
      const headers = {Origin: ZALO_WEB_ENDPOINTS.chatOrigin, 'Content-Type': 'application/json'};
      const code = readCode(await this.ask('generate', PATH.qrGenerate, {method: 'POST', headers}));
      if (!code) throw new Error('Zalo chưa gửi mã QR. Vui lòng thử lại.');
      this.qrToken = code.token;
      this.snapshot = {stage: 'QR_READY', qrCodeUrl: code.qrCodeUrl};
    } catch (error) {
      this.snapshot = describe(error);
    }
    return this.snapshot;
  }

  async pollStatus(): Promise<QrLoginSnapshot> {
    const token = this.qrToken;
    const next = await this.poll(token).catch(describe);
    if (token !== this.qrToken) return this.snapshot; // The answer is about an older code.
    if (next.stage === 'EXPIRED') this.qrToken = null;
    this.snapshot = next;
    return next;
  }

  private async poll(token: string | null): Promise<QrLoginSnapshot> {
    if (!token) throw new Error('Chưa có mã QR. Vui lòng lấy mã mới.');
    const path = `${PATH.qrPoll}?token=${encodeURIComponent(token)}`;
    const answer = asRecord(await this.ask('poll', path, {method: 'GET'}));
    if (!answer) throw new Error(getZaloErrorMessageVi('INVALID_RESPONSE'));
    const session = readSession(answer.session);
    if (answer.status === 'scanned') return {...this.snapshot, stage: 'SCANNED'};
    if (answer.status === 'confirmed' && session) return {stage: 'LOGGED_IN', session};
    return answer.status === 'expired' ? {stage: 'EXPIRED'} : this.snapshot;
  }

  private async ask(name: string, path: string, request: {method: string; headers?: Record<string, string>}) {
    const {ok, status, body} = await fetchJsonWithTimeout(this.fetchImpl, ZALO_WEB_ENDPOINTS.idBase + path, request);
    if (!ok) throw new Error(`QR ${name} HTTP ${status}`);
    return body;
  }
}

const describe = (error: unknown): QrLoginSnapshot => ({
  stage: 'ERROR',
  error: messageOf(error) || getZaloErrorMessageVi('NETWORK'),
});

const readCode = record({qrCodeUrl: text(), token: text()}, 'qrCodeUrl', 'token');
const readSession = record({cookieHeader: text(), imei: text()}, 'cookieHeader', 'imei');
