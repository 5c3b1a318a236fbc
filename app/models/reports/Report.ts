import { Model, mapTable, Types } from '../RecordBase'
import { DailyReport } from './DailyReport'

export const ReportOutputType = {
  /** The ELD output file. */
  Csv: 'fmcsa-unsigned-csv-1',
  Pdf: 'fmcsa-eld-pdf-1',
} as const

/** A file written from a report. */
export class ReportOutput extends Model.createType({
  name: 'ReportOutput',
  snakeCase: true,
  fields: {
    remoteId: Types.STR({ serializedName: 'id' }),
    createdAt: Types.DATETIME(),
    type: Types.STR(),
    /** Relative to the documents folder, or absolute. */
    localPath: Types.STR({ serializedName: 'localPath', required: true }),
  },
}) {}

/** The logs of an inspection period, as an officer receives them. */
export class Report extends mapTable({
  name: 'Report',
  tableName: 'report',
  snakeCase: true,
  fields: {
    id: Types.ID(),
    remoteId: Types.STR({ serializedName: 'remoteId' }),
    userId: Types.INT(),
    /** The number of the latest daily log event that the report covers. */
    sourceSequenceNo: Types.INT(),
    createdAt: Types.DATETIME({ required: true }),
    outputFileComment: Types.STR(),
    minDate: Types.DATE({ required: true }),
    maxDate: Types.DATE({ required: true }),
    /** Oldest first. */
    dailyReports: Types.LISTOF(DailyReport),
    outputs: Types.LISTOF(ReportOutput),
  },
}) {
  toBackend() {
    const { id, remoteId, user_id, daily_reports, outputs, ...data } = Model.serialize(this)
    return { ...data, template: { daily_reports }, files: this.outputs.map(describeFile) }
  }
}

function describeFile(output: ReportOutput) {
  const { id, localPath, ...data } = Model.serialize(output)
  const filename = output.localPath.replace(/\/+$/, '').replace(/^.*\//, '')
  return { file_id: id, ...data, filename }
}
