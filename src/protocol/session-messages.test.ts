/*
 * Compares the message types that the family lists really hold with two catalogs written out by
 * hand, one for each direction. The test calls every family, reads the type literal from each
 * schema, and expects the same names as in the catalog, whatever their order. It looks at the
 * families themselves and not at the unions built from them, and it parses no message. The
 * catalogs are plain text split at white space, so line breaks and blank lines in them serve the
 * reader only.
 */
import { expect, test } from "vitest";
import { inboundFamilies, outboundFamilies } from "./session-messages.ts";

// Every message that there is, a family a paragraph. One that is added or taken away is to be changed here too.

const toDaemon = `
  ping session.events.set_subscription.request subscription.release.request client_heartbeat

  fetch_agents_request fetch_agent_history_request fetch_recent_provider_sessions_request fetch_agent_request
  delete_agent_request archive_agent_request close_items_request update_agent_request send_agent_message_request
  wait_for_finish_request create_agent_request resume_agent_request import_agent_request refresh_agent_request
  cancel_agent_request set_agent_mode_request set_agent_model_request set_agent_thinking_request
  set_agent_feature_request agent.config.apply.request agent.detach.request agent.rewind.request
  agent_permission_response agent.create.request creation.subscribe.request clear_agent_attention

  fetch_agent_timeline_request agent.timeline.append.request agent.timeline.search.request
  agent.timeline.list_prompts.request agent.timeline.set_subscription.request agent.fork_context.request
  agent.provider_subagents.list.request agent.provider_subagents.timeline.get.request

  fetch_workspaces_request workspace.create.request archive_workspace_request workspace.title.set.request
  workspace.pin.set.request workspace.clear_attention.request workspace.mark_unread.request
  workspace.recovery.inspect.request workspace.recovery.restore.request workspace.label.list.request
  workspace.label.assignment.set.request workspace.label.update.request workspace.label.delete.request
  workspace.label.delete.inspect.request workspace_setup_status_request workspace.setup.run.request
  start_workspace_script_request workspace.script.list.request workspace.script.start.request
  workspace.script.stop.request project.list.request project.add.request project.rename.request
  project.remove.request project.create_directory.request project.icon.set.request project.icon.get.request
  project_icon_request project.github.clone.request workspace.github.search_repositories.request
  open_project_request ruvak_worktree_list_request ruvak_worktree_archive_request create_ruvak_worktree_request
  list_available_editors_request open_in_editor_request read_project_config_request write_project_config_request

  checkout_status_request checkout.diff.get.request subscribe_checkout_diff_request
  unsubscribe_checkout_diff_request checkout_commit_request checkout_merge_request checkout_merge_from_base_request
  checkout_pull_request checkout_push_request checkout.refresh.request checkout.discard_changes.request
  checkout.commits.list.request checkout.commits.file_diff.request checkout_pr_status_request
  checkout_switch_branch_request checkout.rename_branch.request stash_save_request stash_pop_request
  stash_list_request validate_branch_request branch_suggestions_request

  checkout_pr_create_request checkout_pr_merge_request checkout.forge.set_auto_merge.request
  checkout.github.set_auto_merge.request checkout.forge.get_check_details.request
  checkout.github.get_check_details.request pull_request_timeline_request forge.search.request github_search_request

  directory_suggestions_request file_explorer_request fs.file.subscribe.request fs.file.unsubscribe.request
  fs.file.write.request fs.entry.create.request fs.entry.rename.request fs.entry.duplicate.request
  fs.entry.delete.request file_download_token_request file.upload.request

  list_terminals_request subscribe_terminals_request unsubscribe_terminals_request create_terminal_request
  terminal.rename.request subscribe_terminal_request unsubscribe_terminal_request terminal_input
  kill_terminal_request capture_terminal_request

  list_provider_models_request list_provider_modes_request list_provider_features_request
  list_available_providers_request get_providers_snapshot_request refresh_providers_snapshot_request
  provider_diagnostic_request provider.usage.list.request list_commands_request

  set_voice_mode voice_audio_chunk audio_played abort_request dictation_stream_start dictation_stream_chunk
  dictation_stream_finish dictation_stream_cancel

  get_daemon_config_request set_daemon_config_request daemon.get_status.request daemon.get_pairing_offer.request
  daemon.config.reload.request daemon.update.request restart_server_request shutdown_server_request
  diagnostics.request hub.management.daemon.connect.request hub.management.daemon.get_status.request
  hub.management.daemon.disconnect.request hub.management.daemon.permissions.update.request
  hub.execution.agent.create.request hub.execution.agent.validate.request hub.execution.control.request
  register_push_token push.unregister.request browser.host.register.request browser.automation.execute.response

  plugin.catalog.get.request plugin.list.request plugin.logs.get.request plugin.directory.install.request
  plugin.directory.inspect.request plugin.source.install.request plugin.source.status.request
  plugin.source.update.request plugin.source.update.preview.request plugin.source.update.apply.request
  plugin.reload.request plugin.enable.request plugin.disable.request plugin.remove.request plugin.rpc.invoke.request
  agent.skills.get_status.request agent.skills.reconcile.request agent.skills.uninstall.request
  agent.skills.save_selection.request agent.skills.import_legacy_selection.request

  chat/create chat/list chat/inspect chat/delete chat/post chat/read chat/wait schedule/create schedule/list
  schedule/inspect schedule/logs schedule/pause schedule/resume schedule/delete schedule/run-once schedule/update
  loop/run loop/list loop/inspect loop/logs loop/stop
`;

/**
 * The two catalogs are no mirror images. Many names here pair with a request, as
 * "schedule/create/response" does with "schedule/create", but others, such as agent_stream or
 * terminals_changed, have no request of the same stem. Twice the direction is turned round:
 * browser.automation.execute.request and agent_permission_request stand here, and their responses
 * stand in the catalog above. A name must therefore be entered by who sends it, not by how it
 * ends. The spelling has to match the schema's literal exactly, with its dots, slashes or
 * underscores, since the names are compared as whole strings.
 */
const toClient = `
  status pong rpc_error session.events.set_subscription.response subscription.release.response

  fetch_agents_response fetch_agent_history_response fetch_recent_provider_sessions_response fetch_agent_response
  agent_update agent_status agent_deleted agent_archived agent_attention_required agent_permission_request
  agent_permission_resolved close_items_response update_agent_response send_agent_message_response
  wait_for_finish_response cancel_agent_response clear_agent_attention_response set_agent_mode_response
  set_agent_model_response set_agent_thinking_response set_agent_feature_response agent.config.apply.response
  agent.detach.response agent.rewind.response agent.create.response agent.create.update creation.subscribe.response

  agent_stream

  fetch_agent_timeline_response agent.timeline.append.response agent.timeline.replacement
  agent.timeline.search.response agent.timeline.list_prompts.response agent.timeline.set_subscription.response
  agent.fork_context.response agent.provider_subagents.list.response agent.provider_subagents.timeline.get.response
  agent.provider_subagents.update

  fetch_workspaces_response workspace_update workspace.create.response workspace.create.update
  archive_workspace_response workspace.title.set.response workspace.pin.set.response
  workspace.clear_attention.response workspace.mark_unread.response workspace.recovery.inspect.response
  workspace.recovery.restore.response workspace.label.list.response workspace.label.update
  workspace.label.assignment.set.response workspace.label.update.response workspace.label.delete.response
  workspace.label.delete.inspect.response workspace_setup_status_response workspace.setup.run.response
  workspace_setup_progress script_status_update start_workspace_script_response workspace.script.list.response
  workspace.script.start.response workspace.script.stop.response project.list.response project.update
  project.add.response project.rename.response project.remove.response project.create_directory.response
  project.icon.set.response project.icon.get.response project_icon_response project.github.clone.response
  workspace.github.search_repositories.response open_project_response ruvak_worktree_list_response
  ruvak_worktree_archive_response create_ruvak_worktree_response list_available_editors_response
  open_in_editor_response read_project_config_response write_project_config_response

  checkout_status_response checkout_status_update checkout.diff.get.response subscribe_checkout_diff_response
  checkout_diff_update checkout_commit_response checkout_merge_response checkout_merge_from_base_response
  checkout_pull_response checkout_push_response checkout.refresh.response checkout.discard_changes.response
  checkout.commits.list.response checkout.commits.file_diff.response checkout_pr_status_response
  checkout_switch_branch_response checkout.rename_branch.response stash_save_response stash_pop_response
  stash_list_response validate_branch_response branch_suggestions_response

  checkout_pr_create_response checkout_pr_merge_response checkout.forge.set_auto_merge.response
  checkout.github.set_auto_merge.response checkout.forge.get_check_details.response
  checkout.github.get_check_details.response pull_request_timeline_response forge.search.response
  github_search_response

  directory_suggestions_response file_explorer_response fs.file.subscribe.response fs.file.unsubscribe.response
  fs.file.update fs.file.write.response fs.entry.create.response fs.entry.rename.response
  fs.entry.duplicate.response fs.entry.delete.response file_download_token_response file.upload.response

  list_terminals_response terminals_changed create_terminal_response terminal.rename.response
  subscribe_terminal_response kill_terminal_response capture_terminal_response terminal_stream_exit
  terminal_attention_required

  list_provider_models_response list_provider_modes_response list_provider_features_response
  list_available_providers_response get_providers_snapshot_response refresh_providers_snapshot_response
  providers_snapshot_update provider_diagnostic_response provider.usage.list.response list_commands_response

  set_voice_mode_response audio_output transcription_result voice_input_state assistant_chunk dictation_stream_ack
  dictation_stream_partial dictation_stream_final dictation_stream_finish_accepted dictation_stream_error
  activity_log artifact

  get_daemon_config_response set_daemon_config_response daemon.get_status.response daemon.get_pairing_offer.response
  daemon.config.reload.response daemon.update.response daemon.update.progress diagnostics.response
  hub.management.daemon.connect.response hub.management.daemon.get_status.response
  hub.management.daemon.disconnect.response hub.management.daemon.permissions.update.response
  hub.execution.agent.create.response hub.execution.agent.validate.response hub.execution.control.response
  hub.execution.agent.update hub.execution.agent.stream push.unregister.response browser.host.register.response
  browser.automation.execute.request

  plugin.catalog.get.response plugin.list.response plugin.logs.get.response plugin.directory.install.response
  plugin.directory.inspect.response plugin.source.install.response plugin.source.status.response
  plugin.source.update.response plugin.source.update.preview.response plugin.source.update.apply.response
  plugin.reload.response plugin.enable.response plugin.disable.response plugin.remove.response
  plugin.rpc.invoke.response agent.skills.get_status.response agent.skills.reconcile.response
  agent.skills.uninstall.response agent.skills.save_selection.response agent.skills.import_legacy_selection.response

  chat/create/response chat/list/response chat/inspect/response chat/delete/response chat/post/response
  chat/read/response chat/wait/response schedule/create/response schedule/list/response schedule/inspect/response
  schedule/logs/response schedule/pause/response schedule/resume/response schedule/delete/response
  schedule/run-once/response schedule/update/response loop/run/response loop/list/response loop/inspect/response
  loop/logs/response loop/stop/response
`;

// Each row holds the words for the test's title, the families, their catalog, and the number of
// distinct types expected. The number is written by hand and not taken from the catalog, so a new
// message type needs three changes: its schema in a family, its name in the catalog, and the count
// raised by one. A new request with a response does this in both rows. The schedule family, for
// instance, accounts for nine of the 205 inbound types and nine of the 222 outbound ones.
test.each([
  ["a client may send", inboundFamilies, toDaemon, 205],
  ["a daemon may send", outboundFamilies, toClient, 222],
])("what %s", (_, families, catalog, count) => {
  // Each family is a function, so it is called first to get its list of schemas; flatMap then
  // joins the lists of names into one. shape.type.value is the literal that a schema demands in
  // its type field, so for the first schedule request it reads "schedule/create". This needs every
  // message to be an object schema with a single literal as its type. The return type string
  // widens those literals, which makes the result a plain list of strings. Repeated names are kept
  // at this point, as the next comparison needs them.
  const types = families.flatMap((family) => family().map((message): string => message.shape.type.value));
  // Both sides are sorted the same way, so moving a family or a name breaks nothing. toSorted
  // returns a copy and leaves types as it was. The trim is needed because the catalog begins and
  // ends with a line break: without it, split would add an empty string at either end, and no
  // message has such a type. Since lists and not sets are compared, a name that is twice in the
  // families but once in the catalog fails here, and so does one that is on one side only. The
  // failure shows which name differs.
  expect(types.toSorted()).toEqual(catalog.trim().split(/\s+/).toSorted());
  // The Set folds repeats together, so this counts distinct names. It adds something to the
  // comparison above: if one message took over another's type and the catalog were edited to
  // match, both sorted lists would still agree, with one name in them twice. The Set would then
  // hold 204 names instead of 205 for what a client sends, and the test would fail. It also makes
  // a change of the catalog deliberate, because adding or removing a name together with its schema
  // still fails until the number in the row is changed too.
  expect(new Set(types).size).toBe(count);
});
